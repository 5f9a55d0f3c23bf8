import { endBeforeNumber, tellFull } from './fullText';

const characters = new Intl.Segmenter();

/** Takes back as much of what has just been typed or pasted as doesn't fit. What stands around it stays. */
export function fitText(area: HTMLTextAreaElement, fits: (text: string) => boolean): void {
  const { value, selectionEnd: caret } = area;
  if (fits(value)) return;
  const after = value.slice(caret);
  const before = [...characters.segment(value.slice(0, caret))].map(({ segment }) => segment);
  const kept = (count: number) => before.slice(0, count).join('');
  let [fitting, tooMany] = [0, before.length];
  while (tooMany - fitting > 1) {
    const middle = Math.floor((fitting + tooMany) / 2);
    if (fits(kept(middle) + after)) fitting = middle;
    else tooMany = middle;
  }
  area.value = endBeforeNumber(kept(fitting), value.slice(0, caret)) + after;
  const end = area.value.length - after.length;
  area.setSelectionRange(end, end);
  tellFull();
}
