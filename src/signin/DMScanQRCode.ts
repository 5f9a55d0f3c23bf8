import type { DAXELMobile } from '../app/DAXELMobile';
import { markup } from '../ui';
import './events';

/** Asks for the site code. The scanner is still to come. */
export class DMScanQRCode {
  constructor(readonly parent: DAXELMobile) {}

  render(): HTMLElement {
    const page = markup`
      <div class="ui-page">
        <header class="ui-header"><h1>DAXEL Mobile</h1></header>
        <main class="ui-content">
          <form>
            <div class="ui-field">
              <label for="k7r-dm-site-code">Site Code:</label>
              <input id="k7r-dm-site-code" class="ui-input" name="site" autocapitalize="characters" autocomplete="off" required>
            </div>
            <button class="ui-button ui-primary ui-wide">Next</button>
          </form>
        </main>
      </div>`.toElement();
    page.querySelector('form')?.addEventListener('submit', event => {
      event.preventDefault();
      const siteCode = page.querySelector('input')?.value.trim().toUpperCase() ?? '';
      localStorage.setItem('k7r_dm_site_code', siteCode);
      this.parent.mediator.broadcast('UserEnteredSiteCode', [
        undefined,
        () => this.parent.showNotification('Failed to register site code.', { type: 'error' }),
      ]);
    });
    return page;
  }
}
