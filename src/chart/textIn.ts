import { endBeforeNumber, tellFull } from '../records/fullText';
import { _convertCharToAscii, cutToStored } from '../records/storedText';

/**
 * What has been typed into a field, without what doesn't fit into `maxLength` stored units: the text after the caret stays
 * whole. What the field was drawn with may stay as long: another client may have stored it.
 */
export function textIn(
  area: HTMLTextAreaElement | HTMLInputElement,
  maxLength: number,
  storedForm = _convertCharToAscii,
): string {
  const lengthOf = (text: string) => storedForm(text).length;
  const limit = Math.max(maxLength, lengthOf(area.defaultValue));
  if (lengthOf(area.value) <= limit) return area.value;
  const caret = area.selectionStart ?? area.value.length;
  const after = cutToStored(area.value.slice(caret), limit, storedForm);
  const typed = area.value.slice(0, caret);
  const before = endBeforeNumber(cutToStored(typed, limit - lengthOf(after), storedForm), typed);
  area.value = before + after;
  area.setSelectionRange(before.length, before.length);
  tellFull();
  return area.value;
}
