import type { DAXELMobile } from '../DAXELMobile';
import { freshEntry } from '../session/entry';
import { storedPassword } from '../session/storedPassword';
import { type HttpFailure, type HttpReply, type HttpRequest, type RequestHandle, send } from './Http';
import { parseRecord, recordOf, textOf } from './reading';

interface Waiting {
  /** Its place among all requests. */
  place: number;
  start: () => void;
  giveUp: () => void;
}

/** Milliseconds. A password is checked before the rest of a request: its refusal is quick. */
const longestTrial = 1000;

/**
 * Where a running session's requests pass. When its password has expired or was changed, or a server has ended the
 * session, they wait here until the user has given the password again, and go on then as if nothing had been.
 */
export class PasswordGate {
  private readonly _waiting = new Set<Waiting>();
  private _count = 0;
  private _isAsking = false;
  private _passwordsGiven = 0;
  /** Whether the proxy has taken the password in the last minutes, and since the phone was put away. */
  private _isProven = () => true;
  /** Else one request tries it first, as it may have been changed: several refusals at once could lock the account. */
  private _trial: Promise<void> | undefined;
  /** Resources that a server has refused after a new password, too: these it keeps from the user for another reason. */
  private readonly _closed = new Set<string>();

  constructor(private readonly _app: DAXELMobile) {}

  /** As the function `send`. The request is written anew each time: it holds the password, or what was got for it. */
  send(
    resource: string,
    request: () => HttpRequest,
    onReply: (reply: HttpReply) => void,
    onFailure: (failure: HttpFailure) => void,
    holdsPassword: boolean,
  ): RequestHandle {
    const { session } = this._app;
    const handle: RequestHandle = { abort() {} };
    const giveUp = () =>
      onFailure({ kind: 'status', status: 401, reason: 'The password was not given.', body: '' });
    const place = this._count++;
    let hasWaited = false;
    const wait = () => {
      hasWaited = true;
      const waiting = { place, start, giveUp };
      this._waiting.add(waiting);
      handle.abort = () => this._waiting.delete(waiting) && giveUp();
      this._ask();
    };
    const start = () => {
      if (this._isPasswordDue) {
        wait();
        return;
      }
      if (holdsPassword && this._trial) {
        let goOn = () => (session.ended ? giveUp() : start());
        handle.abort = () => {
          goOn = () => {};
          giveUp();
        };
        void this._trial.then(() => goOn());
        return;
      }
      const endTrial = holdsPassword && this._app.loggedIn && !this._isProven() ? this._try() : undefined;
      const passwordsGiven = this._passwordsGiven;
      const { password } = this._app;
      const isProven = freshEntry();
      const take = (status: number, body: unknown, callBack: () => void) => {
        endTrial?.(); // the others go on after this function
        const isOver = session !== this._app.session || !this._app.loggedIn;
        // Notifications go on to ask for their number while the app is locked.
        if (!this._app.loggedIn && password === this._app.password && isWrongPassword(body))
          this._forgetPassword();
        if (isOver || this._closed.has(resource) || !refusesPassword(status, body)) {
          callBack();
        } else if (passwordsGiven < this._passwordsGiven) {
          start();
        } else if (hasWaited) {
          this._closed.add(resource);
          callBack();
        } else {
          wait();
        }
      };
      const exchange = send(
        request(),
        reply => {
          if (holdsPassword) this._isProven = isProven;
          take(reply.status, reply.body, () => onReply(reply));
        },
        failure => take(failure.status, failure.body, () => onFailure(failure)),
      );
      handle.abort = () => exchange.abort();
    };
    start();
    return handle;
  }

  private get _isPasswordDue(): boolean {
    return this._app.loggedIn && (!this._app.password || storedPassword.hasExpired);
  }

  /** Begins the trial. Returns what ends it. */
  private _try(): () => void {
    let goOn = () => {};
    this._trial = new Promise<void>(resolve => {
      goOn = resolve;
    }).finally(() => {
      this._trial = undefined;
    });
    const timer = setTimeout(() => {
      this._isProven = freshEntry();
      goOn();
    }, longestTrial);
    return () => {
      clearTimeout(timer);
      goOn();
    };
  }

  /** One that was refused is not sent again: that could lock the account. */
  private _forgetPassword(): void {
    this._app.password = null;
    storedPassword.lapse();
  }

  private _ask(): void {
    const { _app: app } = this;
    const end = (settle: (waiting: Waiting) => void) => {
      this._isAsking = false;
      // What was asked first goes first, whichever refusal has come first: else an older change would undo a newer one.
      const all = [...this._waiting].sort((one, other) => one.place - other.place);
      this._waiting.clear();
      all.forEach(settle);
    };
    const onRenewed = () => {
      this._passwordsGiven += 1;
      end(({ start }) => start());
    };
    const onLeft = () => end(({ giveUp }) => giveUp());
    if (!this._isAsking) {
      this._isAsking = true;
      this._forgetPassword();
      const forget = () => {
        this._closed.clear();
        onLeft();
      };
      app.session.own(forget);
    }
    // A page often asks before it has opened: the question comes over it, not under it.
    app.session.after(0, () => app.mediator.broadcast('PasswordDue', [onRenewed, onLeft]));
  }
}

/** The newer service and tokens tell only that the session has ended. */
function refusesPassword(status: number, body: unknown): boolean {
  return status === 401 || isWrongPassword(body);
}

function isWrongPassword(body: unknown): boolean {
  const { errorType } = typeof body === 'string' ? parseRecord(body) : recordOf(body);
  return /^PROXY_EXCEPTION_MPAGES_WS_(INVALID_PASSWORD|PASSWORD_EXPIRED)$/.test(textOf(errorType));
}
