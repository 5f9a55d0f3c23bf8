import type { DMLogin } from './DMLogin';

/** Compares the installed version with those that the site asks for. Every version passes for now. */
export class UpgradeCheck {
  constructor(readonly login: DMLogin) {}

  _checkAppUpdate(fnUpdateChecked: (isUpdating: false) => void): void {
    fnUpdateChecked(false);
  }
}
