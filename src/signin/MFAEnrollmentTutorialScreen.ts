import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { ask } from '../app/requests/ask';
import { numberOf, parseRecord } from '../app/requests/reading';
import { multiFactorKey, oneTimeCode } from '../app/session/oneTimeCode';
import {
  ComponentBase,
  type ComponentDefaults,
  type ComponentOptions,
  loadingPage,
  renderTemplate,
} from '../framework';
import { phone, phoneError, secrets } from '../phone';
import { type Markup, markup, onActions, onSwipe, ownMarkup } from '../ui';
import './MFAEnrollmentTutorialScreen.css';
import homePage from './MFAEnrollmentTutorialScreen.html?raw';
import menuPicture from './mfaMenu.svg?raw';
import resetPage from './mfaReset.html?raw';
import scanPicture from './mfaScan.svg?raw';
import startPage from './mfaStart.html?raw';
import tutorialPage from './mfaTutorial.html?raw';
import { scanQRCode, tellScanFailure } from './scanQRCode';

type View = 'showHomePage' | 'showTutorialPage' | 'showStartEnrollmentPage' | 'showResetEnrollmentPage';

/** Exactly one of the views is shown. */
interface MFAEnrollmentData extends Record<View, boolean> {
  currentTutorialPage: 1 | 2;
  disableResetMFAbutton: boolean;
  disableStartMFAbutton: boolean;
}

const views: View[] = [
  'showHomePage',
  'showTutorialPage',
  'showStartEnrollmentPage',
  'showResetEnrollmentPage',
];
const view = ['.k7r-dm-mfa-view'];

const defaults: ComponentDefaults<MFAEnrollmentTutorialScreen> = {
  templates: {
    k7r_tpl_dm_mfa_enrollment_home_page: homePage,
    k7r_tpl_dm_mfa_enrollment_tutorial_page: tutorialPage,
    k7r_tpl_dm_mfa_enrollment_start_page: startPage,
    k7r_tpl_dm_mfa_enrollment_reset_page: resetPage,
  },
  loadingTemplate: loadingPage,
  uiBindings: {
    showHomePage: view,
    showTutorialPage: view,
    showStartEnrollmentPage: view,
    showResetEnrollmentPage: view,
    currentTutorialPage: view,
  },
  data: {
    showHomePage: true,
    showTutorialPage: false,
    showStartEnrollmentPage: false,
    showResetEnrollmentPage: false,
    currentTutorialPage: 1,
    disableResetMFAbutton: false,
    disableStartMFAbutton: false,
  },
};

/** Gives this phone the secret of the user's one-time codes, and takes it from phones that were lost. */
export class MFAEnrollmentTutorialScreen extends ComponentBase<MFAEnrollmentData> {
  /** Runs after a secret has been stored. */
  onSuccessMfaEnrollment: (() => void) | null = null;

  constructor(parent: DAXELMobile, data?: Partial<MFAEnrollmentData>, options?: ComponentOptions) {
    super('MFAEnrollmentTutorialScreen', defaults, parent, data, options);
    this.init();
  }

  override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_mfa_enrollment_home_page', this._buildDataTpl());
    this.parent._jqmEnhance(page);
    this._setupEvents(page);
    return page;
  }

  _buildDataTpl(): object {
    return { ...this._data, otherView: this._otherView(), appVersion: this.parent.appVersion };
  }

  _setupEvents(page: HTMLElement): void {
    onActions(page, {
      leave: () => this.parent.goBack(),
      openHome: () => this._show('showHomePage'),
      openTutorial: () => this._show('showTutorialPage'),
      openStart: () => this._show('showStartEnrollmentPage'),
      openReset: () => this._show('showResetEnrollmentPage'),
      openFirstPage: () => this._turnTo(1),
      openLastPage: () => this._turnTo(2),
      scan: () => this._scanQRCode(() => this._enrolled()),
      reset: () => this._resetMFAenrollment(),
    });
    onSwipe(page, direction => this._turnTo(direction === 'left' ? 2 : 1), { on: '.k7r-dm-mfa-tutorial' });
    page.addEventListener('backkey', press => {
      if (this._data.showHomePage) return;
      press.preventDefault();
      this._show('showHomePage');
    });
    page.addEventListener('submit', event => {
      event.preventDefault();
      this._takeTypedSecret();
    });
  }

  /** Takes the secret from the code that the hospital's own application shows this user. */
  async _scanQRCode(onMFAenabled: () => void): Promise<void> {
    const text = await scanQRCode(this.parent);
    if (text === undefined || this.signal.aborted) return;
    const { mfa_secret: secret, user_id: userId = '' } = parseRecord(text);
    if (typeof secret !== 'string' || !isReadable(secret) || userId === '') {
      tellScanFailure(
        this.parent,
        'Please refresh the page and try scanning the QR code again.',
        'If this error persists, please contact IT services.',
      );
    } else if (numberOf(userId) === this.parent.userId) {
      this._store(secret);
      onMFAenabled();
    } else {
      tellScanFailure(
        this.parent,
        'Sorry, it looks like you scanned a QR code that belongs to a different user. Please be sure that you are logged into PowerChart with your own username.',
      );
    }
  }

  /** Ends the enrollment of all of the user's phones; this one gets the new secret at once. */
  async _resetMFAenrollment(): Promise<void> {
    const { parent } = this;
    const resource = '/user/mfa/activate';
    try {
      const { secret } = await parent.coverWhile(ask(parent, resource, {}, { isWrite: true }));
      if (typeof secret !== 'string' || !isReadable(secret)) throw new Error('The answer holds no secret.');
      this._store(secret);
    } catch (failure) {
      parent.reportFailure(failure, { component: this.className, method: '_resetMFAenrollment', resource });
      this._tell(
        'error',
        5000,
        'MFA reset failed.',
        'An error occurred while resetting your MFA settings. Please try again.',
      );
      return;
    }
    this._show('showHomePage');
    this._tell(
      'success',
      6000,
      'MFA reset completed.',
      markup`Your MFA enrollment has been reset. To re-enroll your device for MFA, please refresh the <b>My Preferences</b> page in ${parent.config.const_daxel_application_name || 'DAXEL'} in PowerChart and scan the new QR code.`,
    );
  }

  private _takeTypedSecret(): void {
    const secret = part(this.jqDom, '#k7r-dm-mfa-secret', HTMLInputElement).value.toUpperCase();
    if (!secret.trim()) return;
    if (isReadable(secret)) {
      this._store(secret);
      this._enrolled();
    } else {
      this._tell(
        'error',
        5000,
        'Invalid secret.',
        'A secret consists of the letters A to Z and the digits 2 to 7. Please check it and try again.',
      );
    }
  }

  private _store(secret: string): void {
    const { clientId, userId } = this.parent;
    secrets.set(multiFactorKey(clientId, userId), secret).catch(error =>
      this.parent.reportFailure(phoneError(error).message, {
        component: this.className,
        method: '_store',
        errorType: 'PROTECTED_STORE',
        action: 'save your multi-factor secret',
      }),
    );
  }

  private _enrolled(): void {
    this._show('showHomePage');
    this.onSuccessMfaEnrollment?.();
  }

  private _show(shown: View): void {
    for (const each of views) this.data[each] = each === shown;
    this._turnTo(1);
    scrollTo(0, 0);
  }

  private _turnTo(page: 1 | 2): void {
    this.data.currentTutorialPage = page;
    this.flush();
    // The control that was used may be gone, or have nothing more to do.
    if (document.activeElement === document.body) focusHeading(this.jqDom);
  }

  private _otherView(): Markup | undefined {
    const { showTutorialPage, showStartEnrollmentPage, showResetEnrollmentPage, currentTutorialPage } =
      this._data;
    const isFirstPage = currentTutorialPage === 1;
    const fill = (id: string, values?: object) => renderTemplate(this.templates[id] ?? '', values);
    if (showTutorialPage) {
      const picture = ownMarkup(isFirstPage ? menuPicture : scanPicture);
      return fill('k7r_tpl_dm_mfa_enrollment_tutorial_page', { isFirstPage, picture });
    }
    if (showStartEnrollmentPage) {
      return fill('k7r_tpl_dm_mfa_enrollment_start_page', { isOnPhone: phone() !== undefined });
    }
    return showResetEnrollmentPage ? fill('k7r_tpl_dm_mfa_enrollment_reset_page') : undefined;
  }

  private _tell(type: 'success' | 'error', timeout: number, title: string, text: string | Markup): void {
    this.parent.showNotification(markup`<p><b><big>${title}</big></b></p><p>${text}</p>`, { type, timeout });
  }
}

/** One that is empty, or no Base32 text, would break every later sign-in. */
function isReadable(secret: string): boolean {
  try {
    return oneTimeCode(secret) !== '' && secret.trim() !== '';
  } catch {
    return false;
  }
}

function focusHeading(page: HTMLElement): void {
  const heading = page.querySelector<HTMLElement>('h1');
  if (heading) heading.tabIndex = -1;
  heading?.focus({ preventScroll: true });
}
