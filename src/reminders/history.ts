import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { readWrittenDate } from '../records/dates';
import { _convertAsciiToChar } from '../records/storedText';
import type { ReminderHistoryEntry } from './resources';

export const readHistory = listOf(
  recordReader<ReminderHistoryEntry>({
    activity_dt_tm: textOf,
    activity_desc: value => _convertAsciiToChar(textOf(value)), // it may tell why somebody has rejected it
    action_prsnl: textOf,
    action_prsnl_id: numberOf,
  }),
);

/** "Acknowledged by Reed, Jo." */
export function sentenceOf({ activity_desc, ...entry }: ReminderHistoryEntry): string {
  return isByPerson(entry) ? `${activity_desc} by ${entry.action_prsnl}.` : `${activity_desc}.`;
}

/** The answers to an alert since it came to this user. Who has rejected one speaks for themselves alone. */
export function answersIn(
  history: readonly ReminderHistoryEntry[],
  { reminder_dt_tm, user_id }: { reminder_dt_tm: string; user_id: number },
): ReminderHistoryEntry[] {
  const came = readWrittenDate(reminder_dt_tm);
  return history.filter(({ activity_dt_tm, activity_desc, ...entry }) => {
    const at = readWrittenDate(activity_dt_tm);
    const isEarlier = at && came && at <= came;
    const answer = entry.action_prsnl_id === user_id ? /\b(acknowledged|rejected)\b/i : /\backnowledged\b/i;
    return !isEarlier && isByPerson(entry) && answer.test(activity_desc);
  });
}

function isByPerson({
  action_prsnl,
  action_prsnl_id,
}: Pick<ReminderHistoryEntry, 'action_prsnl' | 'action_prsnl_id'>) {
  return action_prsnl !== 'SYSTEM' && action_prsnl_id > 0;
}
