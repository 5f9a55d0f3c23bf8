let locks = 0;

/** Keeps the document from scrolling until every lock has been given back. */
export function lockScroll(): () => void {
  let held = true;
  locks++;
  document.documentElement.classList.add('ui-locked');
  return () => {
    if (!held) return;
    held = false;
    locks--;
    document.documentElement.classList.toggle('ui-locked', locks > 0);
  };
}
