import { own } from '../../framework';
import type { Stop } from '../../phone';

/** One person's time in the app. What belongs to it ends with it: give `signal` to listeners, and start timers here. */
export class Session {
  private readonly _controller = new AbortController();

  get signal(): AbortSignal {
    return this._controller.signal;
  }

  get ended(): boolean {
    return this.signal.aborted;
  }

  end(): void {
    this._controller.abort();
  }

  /** The same function, doing nothing once the session has ended. */
  guard<A extends unknown[]>(fn: (...args: A) => void): (...args: A) => void {
    return (...args) => {
      if (!this.ended) fn(...args);
    };
  }

  after(milliseconds: number, fn: () => void): Stop {
    const timer = setTimeout(() => {
      stop();
      fn();
    }, milliseconds);
    const stop = this.own(() => clearTimeout(timer));
    return stop;
  }

  every(milliseconds: number, fn: () => void): Stop {
    const timer = setInterval(fn, milliseconds);
    return this.own(() => clearInterval(timer));
  }

  /** `stop` ends with the session what belongs to it. Returns what does so before. */
  own(stop: Stop): Stop {
    return own(this.signal, stop);
  }
}
