import { expect, test } from 'vitest';
import { answersIn } from './history';

test.each([
  ['Acknowledged', 2001, '03:12:00', true],
  ['Acknowledged', 1001, '03:12:00', true],
  ['Rejected (OFF-SERVICE)', 1001, '03:12:00', true],
  ['Rejected (OFF-SERVICE)', 2001, '03:12:00', false], // nobody has it yet
  ['Acknowledged', 2001, '02:59:00', false], // and then forwarded to the user
  ['Seen', 2001, '03:12:00', false],
  ['Escalated: not acknowledged within 30 minutes', 0, '03:30:00', false],
])('"%s" by %i at %s is an answer to an alert that came at 3:00: %s', (activity_desc, id, time, isAnswer) => {
  const entry = { activity_desc, action_prsnl_id: id, action_prsnl: 'Reed, Jo' };
  const history = [{ ...entry, activity_dt_tm: `01/05/2027 ${time}` }];
  const alert = { reminder_dt_tm: '2027-01-05T08:00:00Z', user_id: 1001 };
  expect(answersIn(history, alert)).toHaveLength(Number(isAnswer));
});
