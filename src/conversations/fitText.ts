const characters = new Intl.Segmenter();

/** Takes back what has just been typed or pasted, character by character, until the text fits. What stands around it stays. */
export function fitText(area: HTMLTextAreaElement, fits: (text: string) => boolean): void {
  const { value, selectionEnd: caret } = area;
  if (fits(value)) return;
  const after = value.slice(caret);
  const before = [...characters.segment(value.slice(0, caret))].map(({ segment }) => segment);
  while (before.length > 0 && !fits(before.join('') + after)) before.pop();
  area.value = before.join('') + after;
  const end = area.value.length - after.length;
  area.setSelectionRange(end, end);
}
