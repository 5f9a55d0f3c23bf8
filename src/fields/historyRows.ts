import { isSame } from '../chart/joinVersions';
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
  delete_ind: 0 | 1;
}

export function readHistoryRow(row: InputValue): HistoryRow {
  const { eventdate, eventtime, sequence, provider_name } = row;
  return {
    value: _convertAsciiToChar(row.value),
    eventdate,
    eventtime,
    sequence,
    provider_name,
    delete_ind: 0,
  };
}

/** What has changed, as it is sent. */
export function historyChanges(
  stored: readonly HistoryRow[],
  rows: readonly HistoryRow[],
): InputValueUpdate[] {
  return rows.flatMap((row, index) => {
    const { eventdate, eventtime, sequence, delete_ind } = row;
    const isNew = sequence === 0;
    if (isNew ? delete_ind : isSame(row, stored[index])) return [];
    const action = delete_ind ? 'DELETE' : isNew ? 'ADD' : 'UPDATE';
    return [{ value: _convertCharToAscii(row.value), eventdate, eventtime, sequence, action }];
  });
}
