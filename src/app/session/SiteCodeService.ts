import { markup } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { phoneStorage } from '../device/phoneStorage';
import { askAboutFailure } from '../requests/askAboutFailure';
import { send } from '../requests/Http';
import { parseAddress } from '../requests/secureAddress';

export type SiteCodeError = 'NOT_REACHABLE' | 'INVALID_SITE_CODE';

/** What the app asks and tells about the services that register site codes. */
export class SiteCodeService {
  constructor(private readonly _app: DAXELMobile) {}

  /** Whether the host of an address answers. */
  _checkSiteCodeURLAvailability(
    siteCodeURLtoCheck: string,
    fnRequestDone: (isReachable: boolean) => void,
  ): void {
    const [host] = /^(https?:)?(\/\/)?[^/?]*/i.exec(siteCodeURLtoCheck) ?? [];
    send(
      { method: 'GET', url: `${host}/daxel-mobile/availability-check/`, timeout: 3000 },
      () => fnRequestDone(true),
      ({ status }) => fnRequestDone(status === 200),
    );
  }

  /** "Setup App" forgets the site code. Without `fnGoBack`, going back only closes the dialog. */
  _renderCustomSiteCodeUrlErrorDialog(
    siteCode: string,
    siteCodeURL: string,
    errorType: SiteCodeError,
    fnTryAgainCallback: () => void,
    fnSiteCodeRegistered: (isRegistered: false) => void,
    fnGoBack = () => {},
  ): void {
    askAboutFailure(
      this._app,
      {
        error_title: 'Failed site code registration',
        error_description: errorType === 'NOT_REACHABLE' ? notReachable(siteCodeURL) : invalidCode(siteCode),
        default_buttons: {
          confirm_button_label: 'Retry',
          cancel_button_label: 'Setup App',
          cancel_button_data_icon: 'gear',
        },
      },
      {
        confirm: fnTryAgainCallback,
        cancel: () => {
          phoneStorage.removeItem('k7r_dm_site_code_url');
          phoneStorage.removeItem('k7r_dm_site_code');
          fnSiteCodeRegistered(false);
        },
        back: fnGoBack,
      },
    );
  }
}

function notReachable(siteCodeURL: string) {
  const names = siteCodeURL.toLowerCase().match(/([a-z\d|-]+\.)+[a-z]+/g);
  const host = parseAddress(siteCodeURL)?.host ?? siteCodeURL;
  return markup`
    <p>Unable to reach <b><big>${names?.join(',') ?? host}</big></b></p>
    <p>Please verify that you are connected to your organization's Wi-Fi or VPN.<br><br>If this error persists, please contact support.<br></p>`;
}

function invalidCode(siteCode: string) {
  return markup`
    <p>Failed to register site code: <b><big>${siteCode}</big></b></p>
    <p>Please verify you have entered the correct site code.</p>
    <p>If this error persists, please contact support.</p>`;
}
