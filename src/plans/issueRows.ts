import type { Rows } from '../chart/rows';
import type { InputElement, InputValueUpdate } from '../fields/dataElements';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';

/** One issue as people read it. The five texts are kept in five elements, and belong together by their place there. */
export interface IssueRow {
  issue: string;
  plan: string;
  task: string;
  contingency: string;
  /** "checked": it is printed. */
  check: string;
}

export const issueTexts = ['issue', 'plan', 'task', 'contingency'] as const;
export type IssueText = (typeof issueTexts)[number];

export function newIssue(issue: string): IssueRow {
  return { issue, plan: '', task: '', contingency: '', check: '' };
}

/** The print flags come first, then the four texts. */
export function readIssues([flags, ...texts]: readonly InputElement[]): IssueRow[] {
  return (flags?.values ?? []).map(({ value }, place): IssueRow => {
    const [issue = '', plan = '', task = '', contingency = ''] = texts.map(({ values }) =>
      _convertAsciiToChar(values[place]?.value ?? ''),
    );
    return { issue, plan, task, contingency, check: value };
  });
}

/**
 * The rows of the five elements, the last one first, in the order of the elements. `places` are those of the stored list,
 * which keep their order there: rows that the user has moved are written over one another.
 */
export function issueUpdates(
  stored: Rows<IssueRow>,
  rows: Rows<IssueRow>,
  places: readonly number[],
): InputValueUpdate[][] {
  const [before, kept] = [Object.keys(stored), Object.keys(rows)];
  const [staying, gone] = [before.filter(name => name in rows), before.filter(name => !(name in rows))];
  const added = kept.filter(name => !(name in stored));
  const isMoved = [...staying, ...added].some((name, index) => name !== kept[index]);
  const names = isMoved ? [...kept, ...gone] : [...before, ...added];
  const changes = names.flatMap((name, index) => {
    const row = rows[name];
    const sequence = places[index];
    const action: InputValueUpdate['action'] = sequence === undefined ? 'ADD' : row ? 'UPDATE' : 'DELETE';
    const told = row ?? (sequence === undefined ? undefined : stored[name]);
    return told ? [{ row: told, action, sequence: sequence ?? 0 }] : [];
  });
  const column = (read: (row: IssueRow) => string) =>
    changes
      .map(({ row, action, sequence }) => ({
        value: read(row),
        eventdate: '',
        eventtime: '',
        sequence,
        action,
      }))
      .reverse();
  return [column(row => row.check), ...issueTexts.map(text => column(row => _convertCharToAscii(row[text])))];
}
