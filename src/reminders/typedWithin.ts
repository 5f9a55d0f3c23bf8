import { _convertCharToAscii, cutToStored } from '../records/storedText';

/**
 * What a field holds after an input, in at most `maxLength` stored units: what has no room is refused, and the text
 * around it stays.
 */
export function typedWithin(field: HTMLTextAreaElement | HTMLInputElement, maxLength: number): string {
  if (cutToStored(field.value, maxLength) === field.value) return field.value;
  const caret = field.selectionEnd ?? field.value.length;
  const after = cutToStored(field.value.slice(caret), maxLength);
  const before = cutToStored(field.value.slice(0, caret), maxLength - _convertCharToAscii(after).length);
  field.value = before + after;
  field.setSelectionRange(before.length, before.length);
  return field.value;
}
