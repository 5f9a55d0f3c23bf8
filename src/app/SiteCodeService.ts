import type { DAXELMobile } from './DAXELMobile';

export type SiteCodeError = 'NOT_REACHABLE' | 'INVALID_SITE_CODE';

/** What the app tells of the site-code registration service. */
export class SiteCodeService {
  constructor(private readonly _app: DAXELMobile) {}

  /** Not checked yet: an address from a QR code counts as unreachable. */
  _checkSiteCodeURLAvailability(
    _siteCodeURLtoCheck: string,
    fnRequestDone: (isReachable: boolean) => void,
  ): void {
    fnRequestDone(false);
  }

  _renderCustomSiteCodeUrlErrorDialog(
    siteCode: string,
    siteCodeURL: string,
    errorType: SiteCodeError,
    fnTryAgainCallback: () => void,
    fnSiteCodeRegistered: (isRegistered: false) => void,
  ): void {
    this._app.showNetworkErrorDialog(fnTryAgainCallback, () => fnSiteCodeRegistered(false), {
      error_title: 'Failed site code registration',
      error_description:
        errorType === 'NOT_REACHABLE'
          ? `Unable to reach ${siteCodeURL}`
          : `Failed to register site code: ${siteCode}`,
    });
  }
}
