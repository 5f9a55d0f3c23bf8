import { cutToStored } from './storedText';

/** What a task's description has room for, in its stored form. */
export const taskLimit = 255;

/**
 * What a task begins with that is proposed for an alert or a message. It breaks off before a word, and before a number that
 * would lack its unit.
 */
export function taskFor(text: string): string {
  const task = `F/U ${text}`;
  if (cutToStored(task, taskLimit) === task) return task;
  return `${cutToStored(task, taskLimit - 1).replace(/(\s+\S*\d\S*)*\s+\S*$/, '')}…`;
}
