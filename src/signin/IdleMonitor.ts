import type { DMLogin } from './DMLogin';

/** Restarts the app when its user has been idle for too long. Idle time isn't counted yet. */
export class IdleMonitor {
  constructor(readonly login: DMLogin) {}

  _monitorIdleTime(): void {}
}
