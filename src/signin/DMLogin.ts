import type { DAXELMobile } from '../app/DAXELMobile';
import { send } from '../app/Http';
import type { SiteCodeProfile } from '../app/sessionResources';
import { markup } from '../ui';

declare module '../start/classes' {
  interface ScreenClasses {
    DMLogin: typeof DMLogin;
  }
}

/** A plain way in, for sites that take the password as typed. The whole sign-in takes its place. */
export class DMLogin {
  isAppLockedByUser = false;
  isUserAuthenticatedByAnyMethod = false;

  constructor(readonly parent: DAXELMobile) {}

  render(): HTMLElement {
    const page = markup`
      <div class="ui-page">
        <header class="ui-header"><h1>DAXEL Mobile</h1></header>
        <main class="ui-content">
          <form>
            <div class="ui-field">
              <label for="k7r-dm-site-code">Site Code:</label>
              <input id="k7r-dm-site-code" class="ui-input" name="site" value="${localStorage.getItem('k7r_dm_site_code')}" autocapitalize="characters" autocomplete="off" required>
            </div>
            <div class="ui-field">
              <label for="k7r-dm-username">Username:</label>
              <input id="k7r-dm-username" class="ui-input" name="username" autocapitalize="none" autocomplete="off" required>
            </div>
            <div class="ui-field">
              <label for="k7r-dm-password">Password:</label>
              <input id="k7r-dm-password" class="ui-input" name="password" type="password" autocomplete="off" required>
            </div>
            <button class="ui-button ui-primary">Secure Login</button>
          </form>
        </main>
        <footer class="ui-footer"><small>(v${this.parent.appVersion})</small></footer>
      </div>`.toElement();
    const form = page.querySelector('form');
    form?.addEventListener('submit', event => {
      event.preventDefault();
      const field = (name: string) => String(new FormData(form).get(name));
      this._register(field('site').toUpperCase(), field('username').toLowerCase(), field('password'));
    });
    return page;
  }

  /** Everyone who got past this page counts as authenticated. */
  _checkAuthenticationMethodToUse(_hasOpeningDelay: boolean, onUserAuthenticated?: () => void): void {
    onUserAuthenticated?.();
  }

  private _register(siteCode: string, username: string, password: string): void {
    const uncover = this.parent.showLoad();
    const fail = () => {
      uncover();
      this._offerRetry(() => this._register(siteCode, username, password));
    };
    const url = `${this.parent.siteCodeUrl}/site_code/${encodeURIComponent(siteCode)}`;
    send(
      { method: 'GET', url, timeout: 5000 },
      ({ body }) => {
        const { data } = body as { data?: { profiles: SiteCodeProfile[] } };
        const profile = data?.profiles[0];
        if (!profile) return fail();
        uncover();
        localStorage.setItem('k7r_dm_site_code', siteCode);
        const { current_app_version, features, client_id, web_api_url } = profile;
        this.parent.mediator.broadcast('SiteCodeRegistered', [
          current_app_version,
          features,
          client_id,
          web_api_url,
        ]);
        this._signIn(profile, username, password);
      },
      fail,
    );
  }

  private _signIn(profile: SiteCodeProfile, username: string, password: string): void {
    const { proxy_location, server, domain, report_name, current_app_version, auth_type } = profile;
    Object.assign(this.parent, {
      proxyURL: proxy_location,
      cernerApiUrl: server,
      domain,
      reportName: report_name,
      authType: auth_type ?? null,
      username,
      password,
    } satisfies Partial<DAXELMobile>);
    this.parent.apiCall(
      false,
      '/user/get/me',
      { username },
      ({ user_id }) => {
        this.isUserAuthenticatedByAnyMethod = true;
        this.parent.mediator.broadcast('UserLogIn', [
          user_id,
          proxy_location,
          server,
          domain,
          username,
          password,
          report_name,
          current_app_version,
          auth_type,
          false,
          false,
        ]);
      },
      () => this._offerRetry(() => this._signIn(profile, username, password)),
    );
  }

  private _offerRetry(retry: () => void): void {
    this.parent.showNetworkErrorDialog(retry, () => {}, { error_title: 'Sign-in failed.' });
  }
}
