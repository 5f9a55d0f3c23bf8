import { textOf } from '../app/requests/reading';
import { leadingInteger } from './decimals';

// What a site has written at a placeholder of its report: texts, with names in lower case.

export type Attributes = Readonly<Record<string, unknown>>;

/** Whether it says "true"; the usual answer where it is not written. */
export function flagOf(attributes: Attributes, name: string, usual: boolean): boolean {
  return attributes[name] === undefined ? usual : attributes[name] === 'true';
}

/** Of its beginning, so that "2 shifts" is 2; the usual number for a text that begins with none, or is below `least`. */
export function integerOf(attributes: Attributes, name: string, usual: number, least = 0): number {
  const number = leadingInteger(textOf(attributes[name]));
  return number === undefined || number < least ? usual : number;
}
