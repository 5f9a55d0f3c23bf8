import { expect, test } from 'vitest';
import { readItem } from '../messagecenter/records';
import { replyText } from '../messagecenter/replyText';
import { matchesSearch } from './matches';

test.each(['H&H', 'hb <7'])('a search for %s finds the message in which it was written', text => {
  const msg_text = replyText('Repeat H&H at 6, call if Hb <7');
  expect(matchesSearch(readItem({ message_detail: { msg_text } }), text)).toBe(true);
});
