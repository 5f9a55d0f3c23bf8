import { send } from '../app/Http';
import type { SiteCodeProfile } from '../app/sessionResources';
import type { CodeBundleError } from '../start';
import type { DMLogin } from './DMLogin';

/** Asks the registration service for the profile of the stored site code. Code bundles are still to come. */
export class SiteRegistration {
  constructor(private readonly _login: DMLogin) {}

  _registerSiteCode(fnSiteCodeRegistered: (isRegistered: boolean) => void): void {
    const login = this._login;
    const siteCode = localStorage.getItem('k7r_dm_site_code') ?? '';
    const url = `${login.parent.siteCodeUrl}/site_code/${encodeURIComponent(siteCode)}`;
    send(
      { method: 'GET', url, timeout: 5000 },
      ({ body }) => {
        const profile = (body as { data?: { profiles: SiteCodeProfile[] } }).data?.profiles[0];
        if (!profile) return fnSiteCodeRegistered(false);
        login.siteCode = siteCode;
        login.siteCodeResponse = profile;
        const { current_app_version, features, client_id, web_api_url } = profile;
        login.parent.mediator.broadcast('SiteCodeRegistered', [
          current_app_version,
          features,
          client_id,
          web_api_url,
        ]);
        login._checkAppUpdate(() => fnSiteCodeRegistered(true));
      },
      ({ status }) => {
        login.siteCodeResponse = null;
        login.parent._renderCustomSiteCodeUrlErrorDialog(
          siteCode,
          login.parent.siteCodeUrl,
          status === 0 ? 'NOT_REACHABLE' : 'INVALID_SITE_CODE',
          () => this._registerSiteCode(fnSiteCodeRegistered),
          fnSiteCodeRegistered,
        );
      },
    );
  }

  _showErrorDialogRemoteCodeDownload(
    errorObject: CodeBundleError,
    _fnSiteCodeRegistered: (isRegistered: boolean) => void,
  ): void {
    this._login.parent.showNotification(errorObject.description, { type: 'error' });
  }
}
