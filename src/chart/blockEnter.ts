/** For a text of one line: a line break comes in with pasted text only. */
export function blockEnter(area: HTMLTextAreaElement): void {
  area.addEventListener('keydown', event => {
    if (event.key === 'Enter' && !event.isComposing) event.preventDefault();
  });
}
