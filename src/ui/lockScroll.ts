let locks = 0;

/** Keeps the document from scrolling until every lock has been given back. */
export function lockScroll(): () => void {
  let held = true;
  const root = document.documentElement;
  // The room of a desktop's scroll bar stays, so that nothing moves sideways.
  if (locks++ === 0) root.style.paddingInlineEnd = `${innerWidth - root.clientWidth}px`;
  root.classList.add('ui-locked');
  return () => {
    if (!held) return;
    held = false;
    if (--locks > 0) return;
    root.classList.remove('ui-locked');
    root.style.paddingInlineEnd = '';
  };
}
