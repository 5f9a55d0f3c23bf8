// WebKit draws the ring also around what a script focuses after a tap; there it would look like a choice.
const root = document.documentElement;
addEventListener('pointerdown', () => root.classList.add('ui-tapped'), { capture: true });
addEventListener('keydown', () => root.classList.remove('ui-tapped'), { capture: true });
