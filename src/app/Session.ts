import type { Stop } from '../phone';

/**
 * One person's time in the app. What belongs to it ends with it: give `signal` to listeners,
 * start timers here, and wrap callbacks that may come late in `guard`.
 */
export class Session {
  readonly #controller = new AbortController();

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  get ended(): boolean {
    return this.signal.aborted;
  }

  end(): void {
    this.#controller.abort();
  }

  /** Runs once when the session ends; at once when it has ended. */
  onEnd(fn: () => void): void {
    if (this.ended) fn();
    else this.signal.addEventListener('abort', fn, { once: true });
  }

  /** The same function, doing nothing once the session has ended. */
  guard<A extends unknown[]>(fn: (...args: A) => void): (...args: A) => void {
    return (...args) => {
      if (!this.ended) fn(...args);
    };
  }

  after(milliseconds: number, fn: () => void): Stop {
    const timer = setTimeout(this.guard(fn), milliseconds);
    return () => clearTimeout(timer);
  }

  every(milliseconds: number, fn: () => void): Stop {
    const stop = () => {
      clearInterval(timer);
      this.signal.removeEventListener('abort', stop);
    };
    const timer = setInterval(fn, milliseconds);
    this.onEnd(stop);
    return stop;
  }
}
