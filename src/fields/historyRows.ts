import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import type { InputValue, InputValueUpdate } from './dataElements';

/** An entry of a history as people read it. `sequence` is its number on the server, 0 before it is stored. */
export interface HistoryRow {
  value: string;
  /** "MM-DD-YYYY" */
  eventdate: string;
  eventtime: string;
  sequence: number;
  provider_name: string;
  deleted_ind: 0 | 1;
}

export function readHistoryRow(row: InputValue): HistoryRow {
  const { eventdate, eventtime, sequence, provider_name } = row;
  return {
    value: _convertAsciiToChar(row.value),
    eventdate,
    eventtime,
    sequence,
    provider_name,
    deleted_ind: 0,
  };
}

/** What has changed, as it is sent. A text that was emptied goes back to the stored one. */
export function historyChanges(
  stored: readonly HistoryRow[],
  rows: readonly HistoryRow[],
): InputValueUpdate[] {
  return rows.flatMap((row, index) => {
    const former = stored[index];
    const isNew = row.sequence === 0;
    const action = row.deleted_ind ? 'DELETE' : isNew ? 'ADD' : 'UPDATE';
    if (isNew ? row.deleted_ind : !former || JSON.stringify(former) === JSON.stringify(row)) return [];
    const value = _convertCharToAscii(row.value.trim() ? row.value : (former?.value ?? ''));
    return [{ value, eventdate: row.eventdate, eventtime: row.eventtime, sequence: row.sequence, action }];
  });
}

/**
 * What the server has after a save, in the order in which the user saw it: by number, and what was new by date and text.
 * What others have added meanwhile comes last. `from` is the place that a row had among those sent.
 */
export function inFormerOrder(
  sent: readonly HistoryRow[],
  read: readonly HistoryRow[],
): { row: HistoryRow; from: number | undefined }[] {
  const left = new Set(read);
  const contentOf = ({ eventdate, value }: HistoryRow) => `${eventdate}${_convertCharToAscii(value)}`;
  const known = new Set(sent.map(({ sequence }) => sequence));
  const take = (isMeant: (row: HistoryRow) => boolean) => {
    const found = [...left].find(isMeant);
    if (found) left.delete(found);
    return found;
  };
  const kept = sent.flatMap((former, from) => {
    if (former.deleted_ind) return [];
    const row = take(
      former.sequence
        ? ({ sequence }) => sequence === former.sequence
        : it => !known.has(it.sequence) && contentOf(it) === contentOf(former),
    );
    return row ? [{ row, from }] : [];
  });
  return [...kept, ...[...left].map(row => ({ row, from: undefined }))];
}
