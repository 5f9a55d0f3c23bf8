import type { DAXELMobile } from '../app/DAXELMobile';
import { multiFactorKey } from '../app/oneTimeCode';
import { part } from '../app/part';
import { secrets } from '../phone';
import { markup } from '../ui';

declare module '../start/classes' {
  interface ScreenClasses {
    MFAEnrollmentTutorialScreen: typeof MFAEnrollmentTutorialScreen;
  }
}

/** Takes the user's multi-factor secret. The tutorial, the scanner and the reset are still to come. */
export class MFAEnrollmentTutorialScreen {
  onSuccessMfaEnrollment: (() => void) | null = null;

  constructor(
    readonly parent: DAXELMobile,
    readonly data: { disableResetMFAbutton?: boolean; disableStartMFAbutton?: boolean } = {},
  ) {}

  render(): HTMLElement {
    const page = markup`
      <div class="ui-page">
        <header class="ui-header"><h1>DAXEL Mobile</h1></header>
        <main class="ui-content">
          <h2>MFA Enrollment</h2>
          <form>
            <div class="ui-field">
              <label for="k7r-dm-mfa-secret">Secret:</label>
              <input id="k7r-dm-mfa-secret" class="ui-input" autocomplete="off">
            </div>
            <button class="ui-button ui-primary ui-wide">Save</button>
          </form>
        </main>
      </div>`.toElement();
    part(page, 'form', HTMLFormElement).addEventListener('submit', event => {
      event.preventDefault();
      const { clientId, userId } = this.parent;
      const secret = part(page, 'input', HTMLInputElement).value.toUpperCase();
      void secrets.set(multiFactorKey(clientId, userId), secret);
      this.onSuccessMfaEnrollment?.();
    });
    return page;
  }

  destroy(): void {}
}
