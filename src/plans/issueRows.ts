import type { InputElement, InputValueUpdate } from '../fields/dataElements';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';

/** One issue as people read it. The five texts are kept in five elements, and belong together by their place there. */
export interface IssueRow {
  /** Its number in the stored list; -1 before it is stored. */
  index: number;
  /** "checked": it is printed. */
  check: string;
  issue: string;
  plan: string;
  task: string;
  contingency: string;
  delete_ind: 0 | 1;
}

export const issueTexts = ['issue', 'plan', 'task', 'contingency'] as const;
export type IssueText = (typeof issueTexts)[number];

export const blankIssue = { index: -1, check: '', issue: '', plan: '', task: '', contingency: '' };

/** The print flags come first, then the four texts. */
export function readIssues([flags, ...texts]: readonly InputElement[]): IssueRow[] {
  return (flags?.values ?? []).map(({ value, sequence }, place) => {
    const text = (column: number) => _convertAsciiToChar(texts[column]?.values[place]?.value ?? '');
    return {
      index: sequence,
      check: value,
      issue: text(0),
      plan: text(1),
      task: text(2),
      contingency: text(3),
      delete_ind: 0,
    };
  });
}

type Change = Pick<InputValueUpdate, 'action' | 'sequence'> & { row: IssueRow };

/**
 * What happens to each place of the stored list. Places keep their order there: rows that the user has moved are
 * written over one another.
 */
function changesOf(rows: readonly IssueRow[]): Change[] {
  const stored = rows.filter(({ index }) => index >= 0);
  const isMoved = stored.some(({ index }, place) => index < (stored[place - 1]?.index ?? 0));
  const isAddedBetween = rows.some((row, place) => row.index >= 0 && rows[place - 1]?.index === -1);
  if (!isMoved && !isAddedBetween) {
    return rows.flatMap((row): Change[] => {
      if (row.index < 0) return row.delete_ind ? [] : [{ row, action: 'ADD', sequence: 0 }];
      return [{ row, action: row.delete_ind ? 'DELETE' : 'UPDATE', sequence: row.index - 1 }];
    });
  }
  const places = stored.map(({ index }) => index - 1).sort((a, b) => a - b);
  const kept = rows.filter(({ delete_ind }) => !delete_ind);
  const gone = stored.filter(({ delete_ind }) => delete_ind);
  return [
    ...kept.map((row, place): Change => {
      const sequence = places[place];
      return sequence === undefined
        ? { row, action: 'ADD', sequence: 0 }
        : { row, action: 'UPDATE', sequence };
    }),
    ...places.slice(kept.length).flatMap((sequence, place): Change[] => {
      const row = gone[place];
      return row ? [{ row, action: 'DELETE', sequence }] : [];
    }),
  ];
}

/** Where the rows of the stored list stood among those that were sent. */
export function placesAfterSave(sent: readonly IssueRow[]): number[] {
  const changes = changesOf(sent).filter(({ action }) => action !== 'DELETE');
  const stored = changes.filter(({ action }) => action === 'UPDATE').sort((a, b) => a.sequence - b.sequence);
  const added = changes.filter(({ action }) => action === 'ADD');
  return [...stored, ...added].map(({ row }) => sent.indexOf(row));
}

/** The rows of the five elements, the last one first, in the order of the elements. */
export function issueUpdates(rows: readonly IssueRow[]): InputValueUpdate[][] {
  const changes = changesOf(rows).reverse();
  const column = (read: (row: IssueRow) => string) =>
    changes.map(({ row, action, sequence }) => ({
      value: read(row),
      eventdate: '',
      eventtime: '',
      sequence,
      action,
    }));
  return [column(row => row.check), ...issueTexts.map(text => column(row => _convertCharToAscii(row[text])))];
}
