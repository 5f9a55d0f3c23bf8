import type { DAXELMobile } from '../app/DAXELMobile';
import { openOutside } from '../app/device/openOutside';
import { phoneStorage, type StoredKey } from '../app/device/phoneStorage';
import { send } from '../app/requests/Http';
import { parseRecord, recordOf } from '../app/requests/reading';
import { isSecureAddress } from '../app/requests/secureAddress';
import { ComponentBase, type ComponentDefaults, loadingPage, type Reject, type Resolve } from '../framework';
import { phone } from '../phone';
import { markup, onActions, pages, type Transition } from '../ui';
import './DMScanQRCode.css';
import template from './DMScanQRCode.html?raw';
import { scanQRCode } from './scanQRCode';
import './signInPage.css';
import tabletNotification from './tabletNotification.html?raw';

interface SiteListEntry {
  org_name: string;
  site_code: string;
}

interface SiteCodePageData {
  /** As typed, chosen or scanned. */
  site_code: string;
  disable_secure_button: boolean;
  required_site_code_field: boolean;
  qr_scan_available: boolean;
  /** Whether the user chooses the organization from a list instead of typing its code. */
  show_list_hospitals: boolean;
  list_hospitals: SiteListEntry[];
  is_site_code_server_available: boolean;
}

/** The text of the QR code that a hospital shows its users. */
interface SiteCodeQrContent {
  site_code: string;
  username: string;
  /** Of a user who has enrolled in multi-factor authentication. */
  mfa_secret: string;
  user_id: string;
  /** The site's own registration service. */
  site_code_url: string;
}

const wholeForm = ['.k7r-dm-site-code-form'];

const defaults: ComponentDefaults<DMScanQRCode> = {
  templates: {
    k7r_tpl_dm_register_site_code_page: template,
    k7r_tpl_dm_tablet_notification: tabletNotification,
  },
  loadingTemplate: loadingPage,
  uiBindings: {
    disable_secure_button: ['.k7r-dm-site-code-next'],
    required_site_code_field: wholeForm,
    show_list_hospitals: wholeForm,
    is_site_code_server_available: wholeForm,
    list_hospitals: ['.k7r-dm-site-code-field'],
  },
  data: {
    site_code: '',
    disable_secure_button: false,
    required_site_code_field: false,
    qr_scan_available: true,
    show_list_hospitals: false,
    list_hospitals: [],
    is_site_code_server_available: true,
  },
};

/** Ties the installation to a hospital: by its site code, typed or scanned. Tablets are refused. */
export class DMScanQRCode extends ComponentBase<SiteCodePageData> {
  /** What was stored before this page stored a code that is not registered yet. */
  private _former = new Map<StoredKey, string | null>();

  constructor(parent: DAXELMobile, data?: Partial<SiteCodePageData>) {
    super('DMScanQRCode', defaults, parent, data);
  }

  override _init(): void {
    this.data.site_code = phoneStorage.getItem('k7r_dm_site_code') ?? '';
    this.data.disable_secure_button = !this.data.site_code;
    this.own(pages.onChange((page, transition) => this._pageChanged(page, transition)));
  }

  override _render(): HTMLElement {
    const page = phone()?.device.isTablet
      ? this._renderTabletPage()
      : this.renderTemplate('k7r_tpl_dm_register_site_code_page', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(page);
    this._setupEvents(page);
    return page;
  }

  /** Registers the code, typed or scanned; with a scanned one come the user's name and, at some sites, an address. */
  _submitSiteCode(username?: string, siteCodeUrl?: string): void {
    const siteCode = this.data.site_code.trim();
    this.data.required_site_code_field = !siteCode;
    this.flush();
    if (!siteCode) {
      this._field?.focus();
      return;
    }
    if (username === undefined) this._dropScannedSecret();
    this._rememberFormer();
    phoneStorage.setItem('k7r_dm_site_code', siteCode.toUpperCase());
    if (username) phoneStorage.setItem('k7r_dm_username', username);
    if (siteCodeUrl) phoneStorage.setItem('k7r_dm_site_code_url', siteCodeUrl.toLowerCase());
    this._showProgress(true);
    this.parent.mediator.broadcast('UserEnteredSiteCode', [
      () => this.destroy(),
      () => {
        this._putBack();
        this._showProgress(false);
        this.data.disable_secure_button = false;
      },
    ]);
  }

  async _scanQRCode(): Promise<void> {
    const text = await scanQRCode(this.parent);
    if (text === undefined || this.signal.aborted) return;
    const code = readQRCode(text);
    if (!code) {
      this.parent.showNotification(
        markup`
          <p><b><big>QR scan invalid.</big></b></p>
          <p>Please verify that QR Code contains the right information and format.</p>
          <p>If this error persists, please use another QR Code.</p>`,
        { type: 'error', timeout: 5000 },
      );
      return;
    }
    this.data.site_code = code.site_code;
    if (this._field) this._field.value = code.site_code;
    const hasSecret = Boolean(code.mfa_secret && code.user_id);
    this.parent.scannedTotpSecret = hasSecret ? code.mfa_secret : null;
    this.parent.scannedMFAuserId = hasSecret ? code.user_id : null;
    if (code.site_code_url) this._checkScannedAddress(code);
    else this._submitSiteCode(code.username);
  }

  _fetchListHospitals(resolve: Resolve, reject: Reject): void {
    send(
      { method: 'GET', url: `${this.parent.siteCodeUrl}/site_list`, timeout: this.parent.defaultTimeout },
      ({ body }) => {
        const { k7r_data_out: list } = recordOf(recordOf(body).data);
        this.data.list_hospitals = Array.isArray(list) ? list : [];
        resolve();
      },
      ({ kind, status }) => {
        console.error(`The list of organizations can't be fetched: ${kind} ${status}`);
        reject();
      },
    );
  }

  _checkSiteCodeURLAccessibility(resolve: Resolve): void {
    this.parent._checkSiteCodeURLAvailability(this.parent.siteCodeUrl, isReachable => {
      this.data.is_site_code_server_available = isReachable;
      resolve();
    });
  }

  _buildDataOptionsTpl(): object {
    const { site_code, required_site_code_field, list_hospitals, ...flags } = this._data;
    return {
      ...flags,
      reg_site_code: site_code,
      show_required_site_code_field: required_site_code_field,
      list_hospitals: list_hospitals.map(entry => ({
        ...entry,
        is_selected: entry.site_code === site_code,
      })),
    };
  }

  _setupEvents(page: HTMLElement): void {
    onActions(page, {
      back: () => this.parent.goBack(),
      explain: () =>
        this.parent.showPopup(
          markup`
            <h3>What's a site code?</h3>
            <p>The DAXEL Mobile site code is a short phrase that uniquely identifies your healthcare system. The site code tells your mobile device where it should login.</p>
            <p>If you do not know your site code or have forgotten, please contact support.</p>`,
          true,
        ),
      scan: () => this._scanQRCode(),
      resetApp: () => this.parent.openResetApp(),
    });
    page.addEventListener('submit', event => {
      event.preventDefault();
      this._submitSiteCode();
    });
    page.addEventListener('input', () => {
      this.data.site_code = this._field?.value ?? '';
      this.data.disable_secure_button = !this.data.site_code;
    });
    page.addEventListener('keydown', ({ key, target }) => {
      // The form itself only submits while its button is enabled.
      const isEnter = key === 'Enter' && target instanceof HTMLInputElement;
      if (isEnter && this.data.disable_secure_button) this._submitSiteCode();
    });
  }

  /** For what is typed or chosen; not there while only a scan can help. */
  private get _field(): HTMLInputElement | HTMLSelectElement | null {
    return this.jqDom.querySelector('#k7r-dm-site-code');
  }

  private _renderTabletPage(): HTMLElement {
    const { appleStoreUrl, googleStoreUrl } = window;
    const { appleAppId, googleAppId } = this.parent;
    const isIOS = phone()?.device.platform === 'iOS';
    const store = isIOS
      ? new URL(appleStoreUrl ?? `https://apps.apple.com/app/id${appleAppId}`)
      : new URL(googleStoreUrl ?? `https://play.google.com/store/apps/details?id=${googleAppId}`);
    if (!isIOS) store.searchParams.set('hl', 'en_US');
    const page = this.renderTemplate('k7r_tpl_dm_tablet_notification', { download_link: store.href });
    page.querySelector('a')?.addEventListener('click', event => {
      event.preventDefault();
      openOutside(store.href);
    });
    return page;
  }

  private _checkScannedAddress(code: SiteCodeQrContent): void {
    const { site_code, username, site_code_url } = code;
    const uncover = this.parent.showLoad();
    this.parent._checkSiteCodeURLAvailability(site_code_url, isReachable => {
      uncover();
      if (this.signal.aborted) return;
      this.data.is_site_code_server_available = isReachable;
      if (isReachable) {
        this._submitSiteCode(username, site_code_url);
        return;
      }
      this.parent._renderCustomSiteCodeUrlErrorDialog(
        site_code,
        site_code_url,
        'NOT_REACHABLE',
        () => this._checkScannedAddress(code),
        () => this.parent.resetApp(),
      );
    });
  }

  private _pageChanged(page: HTMLElement, transition: Transition): void {
    if (page === this.jqDom) {
      const hasWayBack = this.parent.pageHistory.some(entry => entry.page !== page && entry.page.isConnected);
      page.querySelector('[data-action="back"]')?.toggleAttribute('hidden', !hasWayBack);
    } else if (!this.jqDom.isConnected) {
      this.destroy();
    } else if (transition === 'back') {
      // The user has left without another site: what is still being registered comes to nothing.
      this._putBack();
      this.destroy();
    }
  }

  private _rememberFormer(): void {
    for (const key of ['k7r_dm_site_code', 'k7r_dm_site_code_url', 'k7r_dm_username'] as const)
      if (!this._former.has(key)) this._former.set(key, phoneStorage.getItem(key));
  }

  /** A code that can't be registered costs the user nothing of what was there before. */
  private _putBack(): void {
    for (const [key, value] of this._former) {
      if (value === null) phoneStorage.removeItem(key);
      else phoneStorage.setItem(key, value);
    }
    this._former.clear();
    this._dropScannedSecret();
  }

  private _dropScannedSecret(): void {
    this.parent.scannedTotpSecret = null;
    this.parent.scannedMFAuserId = null;
  }

  private _showProgress(isBusy: boolean): void {
    this.jqDom.querySelector('.k7r-dm-site-code-next > button')?.setAttribute('aria-busy', String(isBusy));
  }
}

/** Nothing when it is no such code, or names a registration service that isn't safe to use. */
function readQRCode(text: string): SiteCodeQrContent | undefined {
  const content = parseRecord(text);
  if (!('site_code' in content && 'username' in content)) return undefined;
  const member = (name: keyof SiteCodeQrContent) => String(content[name] ?? '');
  const code = {
    site_code: member('site_code'),
    username: member('username'),
    mfa_secret: member('mfa_secret'),
    user_id: member('user_id'),
    site_code_url: member('site_code_url'),
  };
  return code.site_code_url && !isSecureAddress(code.site_code_url) ? undefined : code;
}
