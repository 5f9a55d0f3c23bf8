import { decodedMembers } from '../app/requests/payload';

decodedMembers.add('msg_text');

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** What was typed, as the markup that messages are sent in. Only "<br>" may be typed as such. */
export function replyText(typed: string): string {
  return typed
    .split(/<br>|\n/)
    .map(line => line.replace(/[&<>]/g, sign => signs[sign] ?? sign))
    .join('<br>');
}
