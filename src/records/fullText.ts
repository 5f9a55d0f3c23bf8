import { placeToCut } from '../app/text/placeToCut';
import { showToast } from '../ui';

let close = () => {};

/** Not all of what has just been typed, pasted or dictated fits. It must not be missing unnoticed. */
export function tellFull(): void {
  close();
  close = showToast('This text is full. Not all of what you added was kept.', { kind: 'error' });
}

/**
 * The beginning of a text that fits. Of a dose that came with more it holds nothing: "125" of "1250" and "5 mg" of "5 mg/h" are
 * other ones.
 */
export function endBeforeNumber(fitting: string, text: string): string {
  const rest = text.slice(fitting.length);
  if (rest.length < 2) return fitting;
  const [unit = ''] = (/^\/?[a-zµ]/i.test(rest) && /\d ?[a-zµ%/]*$/i.exec(fitting)) || [];
  return fitting.slice(0, placeToCut(text, fitting.length - unit.length));
}
