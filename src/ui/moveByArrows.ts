/** The arrow keys, Home and End lead through the controls of a menu or list. */
export function moveByArrows(event: KeyboardEvent, controls: readonly HTMLElement[]): void {
  const at = event.target instanceof HTMLElement ? controls.indexOf(event.target) : -1;
  const next = {
    ArrowDown: controls[at + 1],
    ArrowUp: controls[at - 1],
    Home: controls[0],
    End: controls.at(-1),
  }[event.key];
  if (!next) return;
  event.preventDefault();
  next.focus();
}
