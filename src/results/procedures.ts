import dayjs from 'dayjs';
import { listOf, recordReader, textOf } from '../app/requests/reading';
import { readNumber } from '../app/text/numbers';
import { readWrittenDate } from '../records/dates';
import type { SurgicalCaseRecord } from './resources';

export const readProcedures = listOf(
  recordReader<SurgicalCaseRecord>({
    procedures: listOf(recordReader({ procedure_name: textOf, surgeon: textOf })),
    surgery_date: textOf,
    post_op_days: value => readNumber(textOf(value)) ?? -999,
  }),
);

/** "MM/DD/YYYY", from any form that says which day it is; what can't be read stays as it is. */
function surgeryDay(date: string): string {
  if (!date.trim()) return 'Date Unknown';
  const day = readWrittenDate(date);
  return day ? dayjs(day).format('MM/DD/YYYY') : date;
}

/** A surgery as its row shows it, named for its first procedure. */
export function procedureRow({ procedures, surgery_date, post_op_days }: SurgicalCaseRecord) {
  const [first] = procedures;
  return {
    name: first?.procedure_name || 'Unknown procedure',
    surgeon: first?.surgeon || 'Unknown Surgeon',
    date: surgeryDay(surgery_date),
    post_op_day: post_op_days === -999 ? '' : String(post_op_days),
  };
}
