import type { DAXELMobile } from './DAXELMobile';
import type { Failure } from './Reports';
import { Latest } from './requests/Latest';

/** Keeps `userPrefs` up to date after the user's teams have changed. */
export class UserPreferences {
  private readonly _refreshes = new Latest();

  constructor(private readonly _app: DAXELMobile) {}

  refresh(uncover?: () => void): void {
    const isLatest = this._refreshes.start();
    const payload = {};
    this._app.apiCall(
      true,
      '/user/prefs/get',
      payload,
      userPrefs => {
        uncover?.();
        if (!isLatest()) return;
        this._app.userPrefs = userPrefs;
        this._app.mediator.broadcast('UserPrefsUpdated');
      },
      failure => {
        uncover?.();
        if (isLatest()) this._offerRetry(failure, payload);
      },
      false,
    );
  }

  private _offerRetry(failure: Failure, payload: object): void {
    this._app.reportFailure(failure, {
      component: 'DAXELMobile',
      method: '_refreshUserPrefs',
      resource: '/user/prefs/get',
      payload,
    });
    this._app.showNetworkErrorDialog(
      () => this.refresh(this._app.showLoad()),
      () => this._app.logOut(),
      {
        error_title: 'Unable to load the user configuration.',
        error_description:
          'Failed to retrieve user configuration data. Check your internet connection and try again.',
        default_buttons: { cancel_button_label: 'Log out' },
      },
    );
  }
}
