import { _convertCharToAscii, cutToStored } from '../records/storedText';

/**
 * What has been typed into a field, cut to `maxLength` stored units; the caret stays in its place. A text that another
 * client has stored longer, the `former`, may stay as long.
 */
export function textIn(area: HTMLTextAreaElement, maxLength: number, former = ''): string {
  const text = cutToStored(area.value, Math.max(maxLength, _convertCharToAscii(former).length));
  if (area.value !== text) {
    const { selectionStart, selectionEnd } = area;
    area.value = text;
    area.setSelectionRange(selectionStart, selectionEnd);
  }
  return text;
}
