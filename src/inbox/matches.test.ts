import { expect, test } from 'vitest';
import { readItem } from '../messagecenter/records';
import { replyText } from '../messagecenter/replyText';
import { matchesSearch } from './matches';

test.each(['H&H', 'hb <7', "o'brien", "patient's", '10^9'])(
  'a search for %s finds the message in which it was written',
  text => {
    const stored = '<br>The patient&#39;s platelets: 20 x 10&#94;9/L';
    const msg_text = replyText('Repeat H&H at 6, call O’Brien if Hb <7') + stored;
    expect(matchesSearch(readItem({ message_detail: { msg_text } }), text)).toBe(true);
  },
);
