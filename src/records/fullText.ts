import { showToast } from '../ui';

let close = () => {};

/** Not all of what has just been typed, pasted or dictated fits. It must not be missing unnoticed. */
export function tellFull(): void {
  close();
  close = showToast('This text is full. Not all of what you added was kept.', { kind: 'error' });
}

/** The beginning of a text that fits. Of a number that came with more it holds nothing, as "125" of "1250" is another dose. */
export function endBeforeNumber(fitting: string, text: string): string {
  const rest = text.slice(fitting.length);
  const isCut = rest.length > 1 && /\d[.,]?$/.test(fitting) && /^[.,]?\d/.test(rest);
  return isCut ? fitting.replace(/[\d.,]+$/, '') : fitting;
}
