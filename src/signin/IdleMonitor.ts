import { onReturn } from '../app/device/foreground';
import { phoneStorage } from '../app/device/phoneStorage';
import { Session } from '../app/session/Session';
import { storedPassword } from '../app/session/storedPassword';
import { secrets } from '../phone';
import { withoutData } from '../start';
import type { DMLogin } from './DMLogin';

const activities = ['pointerdown', 'click', 'keydown', 'input'] as const;

/** Seconds. */
const reportInterval = 45;

/** There is one at a time, whichever sign-in has started it. */
let running = new Session();

/** Restarts the app when its user has been idle for too long, and tells the application server of a user who is not. */
export class IdleMonitor {
  private _lastActivity = 0;
  private _lastReport = 0;

  constructor(private readonly _login: DMLogin) {
    // A new way in: the user before has locked the app or left.
    this.end();
  }

  _monitorIdleTime(): void {
    this.end();
    running = new Session();
    const { signal } = running;
    const limit = Number.parseInt(
      phoneStorage.getItem('k7r_dm_time_threshold_app_inactivity_time_allowed') ?? '',
      10,
    );
    this._login.maxIdleTime = limit >= 0 ? limit : 15;
    this._lastActivity = Date.now();
    this._reportActivity();

    for (const activity of activities)
      document.addEventListener(activity, event => this._noteActivity(event), { capture: true, signal });
    running.every(reportInterval * 1000, () => this._tick());
    running.own(onReturn(() => this._resume()));
  }

  end(): void {
    running.end();
  }

  private _noteActivity(event: Event): void {
    if (this._isIdle) {
      // The computer has slept, and no timer has run since: the session is over before this counts.
      event.preventDefault();
      event.stopImmediatePropagation();
      this._restartApp();
      return;
    }
    this._lastActivity = Date.now();
    if (secondsSince(this._lastReport) > reportInterval) this._reportActivity();
  }

  private _tick(): void {
    if (this._isIdle) this._restartApp();
    else if (secrets.has('k7r_dm_password')) this._report({ last_connected_dt_tm: now() });
  }

  /** In the background, or on a computer that has slept, no timer may have run. */
  private _resume(): void {
    if (this._isIdle) this._restartApp();
    else this._lastActivity = Date.now();
  }

  /** Also after the clock has been set back: nobody knows how long it was then. */
  private get _isIdle(): boolean {
    const minutes = secondsSince(this._lastActivity) / 60;
    return minutes < -1 || Math.floor(minutes) > this._login.maxIdleTime;
  }

  /** The session ends at once. A notification whose tap has woken the app still names its page in the address. */
  private _restartApp(): void {
    this.end();
    if (secondsSince(this._lastActivity) < 0) {
      // Nor how old the sign-in is.
      phoneStorage.setItem('k7r_dm_last_cerner_login', '');
      phoneStorage.setItem('k7r_dm_last_user_authentication', '');
    }
    this._login.isUserAuthenticatedByAnyMethod = false;
    this._login.parent.endSession();
    setTimeout(() => location.reload(), 300);
  }

  private _reportActivity(): void {
    this._lastReport = Date.now();
    this._report({ last_activity_dt_tm: now(), last_connected_dt_tm: now() });
  }

  private _report(times: { last_activity_dt_tm?: number; last_connected_dt_tm: number }): void {
    const { parent: app } = this._login;
    if (!app.password || storedPassword.hasExpired) return; // that alone is no reason to ask for it
    const fail = (failure: unknown) =>
      console.warn('Whether the user is there could not be reported:', withoutData(String(failure)));
    app.webApiCall(true, 'POST', `/user/${app.userId}`, times, null, fail, false, { isUnasked: true });
  }
}

/** Whole seconds. */
function secondsSince(time: number): number {
  return Math.floor((Date.now() - time) / 1000);
}

function now(): number {
  return Math.floor(Date.now() / 1000);
}
