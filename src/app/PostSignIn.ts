import type { DAXELMobile } from './DAXELMobile';
import type { ArgsOf } from './MediatorEvents';

/** Takes a user whom the health record has accepted to the start page. */
export class PostSignIn {
  constructor(private readonly _app: DAXELMobile) {}

  userLogIn(
    ...[
      userId,
      proxyURL,
      cernerApiUrl,
      domain,
      username,
      password,
      reportName,
      currentAppVersion,
      authType,
    ]: ArgsOf<'UserLogIn'>
  ): void {
    Object.assign(this._app, {
      userId,
      proxyURL,
      cernerApiUrl,
      domain,
      username,
      password,
      reportName,
      currentAppVersion,
      authType: authType ?? null,
    } satisfies Partial<DAXELMobile>);
    const uncover = this._app.showLoad();
    this._app.authorizeDaxelAPI(() => this._load(uncover), uncover);
  }

  private _load(uncover: () => void): void {
    const user = { user_id: this._app.userId ?? undefined };
    const fail = () => {
      uncover();
      this._app.showNetworkErrorDialog(
        () => this._load(this._app.showLoad()),
        () => {},
        { error_title: 'Failed to load DAXEL config.' },
      );
    };
    this._app.apiCall(
      true,
      '/config/get',
      user,
      config => {
        this._app.config = config;
        this._app.apiCall(
          true,
          '/user/prefs/get',
          user,
          userPrefs => {
            this._app.userPrefs = userPrefs;
            uncover();
            this._app.openStartPage();
          },
          fail,
        );
      },
      fail,
    );
  }
}
