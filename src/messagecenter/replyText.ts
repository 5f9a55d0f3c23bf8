import { _convertCharToAscii } from '../records/storedText';

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** What was typed, as the markup that messages are sent in. Only "<br>" may be typed as such. */
export function replyText(typed: string): string {
  return typed
    .split(/<br>|\n/)
    .map(line => line.replace(/[&<>]/g, sign => signs[sign] ?? sign))
    .join('<br>');
}

/** What its length is measured on. */
export function storedReply(typed: string): string {
  return _convertCharToAscii(replyText(typed));
}
