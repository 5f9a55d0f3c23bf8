import { changedRows, type Rows } from '../chart/rows';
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
}

type Entry = Pick<InputValue, 'value' | 'eventdate' | 'eventtime' | 'sequence' | 'provider_name'>;

export function historyRow({ value, eventdate, eventtime, sequence, provider_name }: Entry): HistoryRow {
  return { value: _convertAsciiToChar(value), eventdate, eventtime, sequence, provider_name };
}

/** What has changed, as it is sent. */
export function historyChanges(stored: Rows<HistoryRow>, rows: Rows<HistoryRow>): InputValueUpdate[] {
  return changedRows(stored, rows).map(({ row, isDeleted }) => ({
    value: _convertCharToAscii(row.value),
    eventdate: row.eventdate,
    eventtime: row.eventtime,
    sequence: row.sequence,
    action: isDeleted ? 'DELETE' : row.sequence ? 'UPDATE' : 'ADD',
  }));
}
