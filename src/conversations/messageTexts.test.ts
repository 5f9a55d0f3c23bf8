import { expect, test } from 'vitest';
import { compactAge } from '../records/compactAge';
import { joinNames } from './joinNames';
import { messageNodes } from './messageNodes';
import { readMessage } from './records';
import { seenByLines } from './seenBy';
import { sentTime } from './sentTime';

function shown(message: string): string {
  const element = document.createElement('p');
  element.append(...messageNodes(readMessage({ message }).message));
  return element.innerHTML.replaceAll(' target="_blank" rel="noopener noreferrer"', '');
}

test.each([
  ['tags', 'K <b>low</b> &#60;i&#62; x&#94;2 &amp;', 'K &lt;b&gt;low&lt;/b&gt; &lt;i&gt; x^2 &amp;amp;'],
  ['line breaks', 'one\\ntwo\nthree', 'one\ntwo\nthree'],
  [
    'an address in a sentence',
    'See https://a.example/x?y=1&z=2, please.',
    'See <a href="https://a.example/x?y=1&amp;z=2">https://a.example/x?y=1&amp;z=2</a>, please.',
  ],
  ['one without a scheme', '(www.a.example/b)', '(<a href="http://www.a.example/b">www.a.example/b</a>)'],
  [
    'one that holds another',
    'http://www.a.example',
    '<a href="http://www.a.example">http://www.a.example</a>',
  ],
  [
    'a mail address',
    'ask lab.4e@ward.example!',
    'ask <a href="mailto:lab.4e@ward.example">lab.4e@ward.example</a>!',
  ],
  ['a name from right to left beside a dose', 'Bed 12 محمد 5 mg', 'Bed 12 <bdi>محمد</bdi> 5 mg'],
  ['a script', 'javascript:alert(1) "onclick=x', 'javascript:alert(1) "onclick=x'],
  [
    'a quote and a tag in an address',
    'http://a.example/"onmouseover="x&#60;b&#62;',
    '<a href="http://a.example/">http://a.example/</a>"onmouseover="x&lt;b&gt;',
  ],
  [
    'a line break after an address',
    'www.a.example\\nnext',
    '<a href="http://www.a.example">www.a.example</a>\nnext',
  ],
])('a message shows %s as text, and nothing but links and breaks as markup', (_what, stored, html) => {
  expect(shown(stored)).toBe(html);
});

test('a text of one endless word does not stop the app', () => {
  const start = performance.now();
  messageNodes('a'.repeat(100_000));
  expect(performance.now() - start).toBeLessThan(2000);
});

test.each([
  ['', ''],
  ['A', 'A'],
  ['Reed,Jo B', 'Reed,Jo and B'],
  ['A B C', 'A, B and C'],
  ['A B C D', 'A, B, C and 1 other.'],
  ['A B C D E F', 'A, B, C, and 3 others.'],
])('the names "%s" read "%s"', (names, text) => {
  expect(joinNames(names.split(' ').filter(Boolean))).toBe(text);
});

test('everybody is named under the newest message that they have seen; the user and the sender never', () => {
  const seen = (prsnl_id: number, action_value_ind = 1, action_type = 'SEEN') => ({
    prsnl_id,
    prsnl_first_name: `P${prsnl_id}`,
    action_type,
    action_value_ind,
  });
  const desk = { ...seen(4), prsnl_first_name: '', prsnl_full_name: 'Pharmacy' };
  const messages = [
    { message_id: 5, sender_prsnl_id: 1, response_action: [seen(2), seen(3), desk, seen(1), seen(9)] },
    { message_id: 7, sender_prsnl_id: 3, response_action: [seen(3), seen(4, 0), seen(4, 1, 'READ')] },
    { message_id: 8, sender_prsnl_id: 1, response_action: [seen(2)] },
  ].map(readMessage);
  expect([...seenByLines(messages, 9)]).toEqual([
    [8, 'Seen by P2'],
    [7, ''],
    [5, 'Seen by P3 and Pharmacy'],
  ]);
});

test('times and ages are as short as they can be', () => {
  const now = new Date(2027, 2, 12, 12, 0);
  expect(sentTime('03/05/2027 13:00:00', now)).toBe('Fri, 13:00');
  expect(sentTime('03/05/2027 12:00:00', now)).toBe('Mar 5th, 12:00');
  expect(sentTime('02/21/2027 09:05:00', now)).toBe('Feb 21st, 09:05');
  expect(sentTime('2027-03-05T18:00:00Z', now)).toBe('Fri, 13:00');
  expect(sentTime('soon', now)).toBe('');
  const ages = [
    '03/13/1980',
    '07/11/2026',
    '03/02/2027',
    '03/12/2027',
    '',
    'unknown',
    '03/05/62',
    '12/31/2100',
  ];
  expect(ages.map(born => compactAge(born, now))).toEqual(['46y', '8m', '10d', '0d', '', '', '65y', '']);
});
