import { phoneError } from '../phone';

/** What a shell lacks, or fails at, keeps nobody out of the app. */
export function tryShell(step: () => void): void {
  try {
    step();
  } catch (error) {
    reportError(new Error(`The phone's shell has failed: ${phoneError(error).message}`));
  }
}
