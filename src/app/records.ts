import type { Flag } from './sessionResources';

/** Whether a flag is on: servers send the number 1, the text "1" or true. */
export function isOn(flag: boolean | Flag | null | undefined): boolean {
  return Number(flag) === 1;
}
