import { phoneStorage } from '../app/device/phoneStorage';
import { askAboutFailure } from '../app/requests/askAboutFailure';
import { send } from '../app/requests/Http';
import { Latest } from '../app/requests/Latest';
import { numberOf, parseRecord, recordOf, recordsOf } from '../app/requests/reading';
import { isSecureAddress } from '../app/requests/secureAddress';
import { multiFactorKey } from '../app/session/oneTimeCode';
import type { SiteCodeError } from '../app/session/SiteCodeService';
import type { SiteCodeProfile } from '../app/session/sessionResources';
import { phone, secrets } from '../phone';
import type { CodeBundleError } from '../start';
import { markup } from '../ui';
import type { DMLogin } from './DMLogin';

type Registered = (isRegistered: boolean) => void;

/** Turns the stored site code into the site's profile, and brings the site's own screens up to date. */
export class SiteRegistration {
  private readonly _registrations = new Latest();
  /** Where the kept profile came from. */
  private _profileUrl = '';

  constructor(private readonly _login: DMLogin) {}

  /** Whether the kept profile is that of the stored site code. */
  get isCurrent(): boolean {
    return this._login.siteCodeResponse !== null && this._profileUrl === this._stored().url;
  }

  /**
   * No callback while a dialog holds the user, when the app restarts with other screens, or after a newer registration.
   * `fnGoBack` is for a page that can be used again when its user goes back from the question after a failure.
   */
  _registerSiteCode(fnSiteCodeRegistered: Registered, fnGoBack = () => fnSiteCodeRegistered(false)): void {
    const login = this._login;
    const { siteCode, service, url } = this._stored();
    if (!siteCode) {
      fnSiteCodeRegistered(false);
      return;
    }
    const isNewest = this._registrations.start();
    // Another code may have been entered since, or the one before put back, or the app been locked.
    const isWanted = () => isNewest() && url === this._stored().url && login.parent.loginPage === login;
    const fail = (cause: SiteCodeError) => {
      login.siteCodeResponse = null;
      login.parent._renderCustomSiteCodeUrlErrorDialog(
        siteCode,
        service,
        cause,
        () => this._registerSiteCode(fnSiteCodeRegistered, fnGoBack),
        fnSiteCodeRegistered,
        fnGoBack,
      );
    };

    const { siteCodeResponse } = login;
    if (siteCodeResponse && url === this._profileUrl) {
      login.parent.session.after(
        50,
        () => isWanted() && this._accept(siteCodeResponse, fnSiteCodeRegistered),
      );
      return;
    }
    if (!isSecureAddress(url)) {
      console.error(`No site code is sent to ${service}: the address is not encrypted.`);
      fail('INVALID_SITE_CODE');
      return;
    }
    send(
      { method: 'GET', url, timeout: 5000 },
      ({ body }) => {
        if (!isWanted()) return;
        const answer = typeof body === 'string' ? parseRecord(body) : recordOf(body);
        const profile = readProfile(answer);
        if (answer.status === 'FAIL') {
          this._tellUnknownCode();
          fnSiteCodeRegistered(false);
        } else if (profile) {
          login.siteCode = siteCode;
          login.siteCodeResponse = profile;
          this._profileUrl = url;
          this._accept(profile, fnSiteCodeRegistered);
        } else {
          fail('INVALID_SITE_CODE');
        }
      },
      ({ status }) => {
        if (isWanted()) fail(status === 0 ? 'NOT_REACHABLE' : 'INVALID_SITE_CODE');
      },
    );
  }

  /** What waits for the registration under way doesn't go on. */
  end(): void {
    this._registrations.cancel();
  }

  _showErrorDialogRemoteCodeDownload(errorObject: CodeBundleError, fnSiteCodeRegistered: Registered): void {
    const login = this._login;
    const { title, description } = errorObject;
    login.parent.showNotification(markup`<p><b><big>${title}</big></b></p><p>${description}</p>`, {
      type: 'error',
      atSignIn: true,
    });
    const goOn = () => {
      login.parent.resetHistory();
      login._swapPage(login._renderFullLogin());
    };
    askAboutFailure(
      login.parent,
      {
        error_title: title,
        error_description: markup`
          <p>An unexpected error occurred while updating your app. Please ensure your device is connected to the internet, then tap <b>Retry</b>.</p>
          <p>If this error persists, please tap <b>Continue</b> to use your existing app.</p>`,
        default_buttons: {
          confirm_button_label: 'Retry',
          cancel_button_label: 'Continue',
          cancel_button_data_icon: 'arrow-right',
        },
      },
      {
        confirm: () => {
          // A fresh profile may name another address of the bundle.
          login.siteCodeResponse = null;
          this._registerSiteCode(fnSiteCodeRegistered);
        },
        cancel: goOn,
        back: goOn,
      },
    );
  }

  private _stored(): { siteCode: string; service: string; url: string } {
    const siteCode = phoneStorage.getItem('k7r_dm_site_code') ?? '';
    const service = phoneStorage.getItem('k7r_dm_site_code_url') || this._login.parent.siteCodeUrl;
    return { siteCode, service, url: `${service}/site_code/${encodeURIComponent(siteCode)}` };
  }

  private _tellUnknownCode(): void {
    this._login.parent.showNotification(
      markup`
        <p><b><big>Failed to register site code.</big></b></p>
        <p>Please verify you have entered the correct site code.</p>
        <p>If this error persists, please contact support.</p>`,
      { type: 'error', atSignIn: true, timeout: 10_000 },
    );
  }

  private _accept(profile: SiteCodeProfile, fnSiteCodeRegistered: Registered): void {
    const { parent, updateChecked } = this._login;
    const { client_id, current_app_version, features, web_api_url } = profile;
    const { scannedTotpSecret, scannedMFAuserId } = parent;
    if (scannedTotpSecret) {
      void secrets.set(multiFactorKey(client_id, numberOf(scannedMFAuserId)), scannedTotpSecret);
      parent.scannedTotpSecret = parent.scannedMFAuserId = null;
    }
    parent.mediator.broadcast('SiteCodeRegistered', [current_app_version, features, client_id, web_api_url]);

    const fnUpdateChecked = () => this._updateScreens(profile, fnSiteCodeRegistered);
    if (updateChecked) fnUpdateChecked();
    else this._login._checkAppUpdate(fnUpdateChecked);
  }

  /** A site can deliver screens of its own, to phones only. A running session keeps those it has: a restart would end it. */
  private _updateScreens(profile: SiteCodeProfile, fnSiteCodeRegistered: Registered): void {
    if (!phone() || this._login.parent.loggedIn) {
      fnSiteCodeRegistered(true);
      return;
    }
    const { code_bundler_identifier: identifier, code_download_url: url } = profile;
    const stored = phoneStorage.getItem('k7r_code_bundle_identifier');
    // Without a key the app accepts none.
    if (window.codeBundlePublicKey && identifier && url && identifier !== stored) {
      this._downloadScreens(identifier, url, fnSiteCodeRegistered);
      return;
    }
    fnSiteCodeRegistered(true);
    if (!(identifier && url) && stored !== null) this._returnToPackagedScreens();
  }

  private _downloadScreens(identifier: string, url: string, fnSiteCodeRegistered: Registered): void {
    const { parent } = this._login;
    const uncover = parent.showLoad();
    const site = this._stored().url;
    const isGivenUp = () => site !== this._stored().url;
    // Who has gone on without waiting, back to another site or into the app, is not interrupted.
    const isAwaited = () => !isGivenUp() && !parent.loggedIn;
    this._login.remoteCodeLoading._downloadCodeFromRemote(
      identifier,
      url,
      () => {
        phoneStorage.removeItem('k7r_code_bundle_successfully_loaded');
        if (isGivenUp()) phoneStorage.removeItem('k7r_code_bundle_identifier'); // or they would start at the other site
        if (isAwaited()) location.reload();
      },
      error => {
        uncover();
        if (!isAwaited()) return;
        const isRefused = error.title === 'Invalid Configuration';
        // Its user can do nothing about it. The next start tries again, as a gateway's page may have come in its place.
        if (isRefused && phoneStorage.getItem('k7r_code_bundle_refused') === identifier) {
          fnSiteCodeRegistered(true);
          return;
        }
        if (isRefused) phoneStorage.setItem('k7r_code_bundle_refused', identifier);
        this._showErrorDialogRemoteCodeDownload(error, fnSiteCodeRegistered);
      },
    );
  }

  /** The sign-in has gone on; its page is covered, as the restart would lose what is typed there. */
  private _returnToPackagedScreens(): void {
    phoneStorage.removeItem('k7r_code_bundle_identifier');
    const uncover = this._login.parent.showLoad();
    const restart = () => {
      uncover();
      location.reload();
    };
    this._login.remoteCodeLoading._cleanContentInjected(true, restart, restart);
  }
}

/** The profile in an answer of the registration service; nothing when there is none, or when it can't be trusted. */
function readProfile(answer: Record<string, unknown>): SiteCodeProfile | undefined {
  const members = answer.data ? recordsOf(recordOf(answer.data).profiles)[0] : answer;
  if (!members || Object.keys(members).length === 0) return undefined;

  const text = (name: keyof SiteCodeProfile) => String(members[name] ?? '');
  const features: object[] = recordsOf(members.features);
  const profile = {
    ...members,
    client_id: text('client_id'),
    features,
    web_api_url: text('web_api_url'),
    proxy_location: text('proxy_location'),
    server: text('server'),
    domain: text('domain'),
    report_name: text('report_name'),
    code_bundler_identifier: text('code_bundler_identifier'),
    code_download_url: text('code_download_url'),
  } as SiteCodeProfile;
  const addresses = [profile.web_api_url, profile.proxy_location, profile.server];
  const unsafe = addresses.filter(address => address && !isSecureAddress(address));
  if (unsafe.length === 0) return profile;
  console.error(`The site is refused, as these addresses are not encrypted: ${unsafe.join(' ')}`);
  return undefined;
}
