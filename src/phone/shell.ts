import type { Phone, PhoneError } from './Phone';

declare global {
  interface Window {
    DAXELShell?: Phone;
  }
}

/** The native shell, or nothing in a desktop browser. */
export function phone(): Phone | undefined {
  return window.DAXELShell;
}

/** Whatever an operation of the shell was rejected with, as code and message. Code 0: the shell gave none. */
export function phoneError(reason: unknown): PhoneError {
  const { code, message } = (
    typeof reason === 'object' && reason !== null ? reason : {}
  ) as Partial<PhoneError>;
  return {
    code: typeof code === 'number' ? code : 0,
    message: typeof message === 'string' ? message : String(reason),
  };
}
