import type { Phone } from './Phone';

export type * from './Phone';

declare global {
  interface Window {
    DAXELShell?: Phone;
  }
}

/** The native shell, or nothing in a desktop browser. */
export function phone(): Phone | undefined {
  return window.DAXELShell;
}
