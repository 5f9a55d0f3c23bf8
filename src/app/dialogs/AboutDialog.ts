import dayjs from 'dayjs';
import { phone, phoneError } from '../../phone';
import { dialogPage, markup } from '../../ui';
import { phoneStorage } from '../device/phoneStorage';
import './AboutDialog.css';
import type { DAXELMobile } from '../DAXELMobile';
import { openOutside } from '../device/openOutside';
import { parseRecord } from '../requests/reading';

type Detail = [label: string, value: unknown];

/** The dialog that tells support which app, site and servers this is. */
export function aboutDialog(app: DAXELMobile): HTMLElement {
  const { privacyStatementUrl } = window;
  const details = readDetails(app);
  const dialog = dialogPage(
    { title: 'About', className: 'k7r-dm-about' },
    markup`
      <dl class="ui-group">
        ${details.shown.map(([label, value]) => markup`<div><dt>${label}</dt><dd>${String(value ?? '')}</dd></div>`)}
        ${
          privacyStatementUrl &&
          markup`<div><dt>Privacy Policy</dt><dd><a href="${privacyStatementUrl}">${privacyStatementUrl}</a></dd></div>`
        }
      </dl>
      <div class="ui-buttons"><button type="button" class="ui-button" data-copy><ui-icon name="copy"></ui-icon>Copy Details</button></div>`,
  );
  dialog.querySelector('a')?.addEventListener('click', event => {
    event.preventDefault();
    if (privacyStatementUrl) openOutside(privacyStatementUrl);
  });
  dialog.querySelector('[data-copy]')?.addEventListener('click', event => {
    event.stopPropagation();
    void copyText(app, details.copied);
  });
  return dialog;
}

function readDetails(app: DAXELMobile): { shown: Detail[]; copied: string } {
  const { device } = phone() ?? {};
  const bundle = parseRecord(phoneStorage.getItem('k7r_dm_bundle_details') ?? '');
  const lastLogin = phoneStorage.getItem('k7r_dm_last_login');
  const lastUnlock = phoneStorage.getItem('k7r_dm_last_unlock');

  const version: Detail = ['App Version', `v${app.appVersion}`];
  const system: Detail = ['OS Version', device && `${device.model}, v${device.version}`];
  const user: Detail = ['Username', phoneStorage.getItem('k7r_dm_username')?.toUpperCase()];
  const site: Detail = ['Site Code', phoneStorage.getItem('k7r_dm_site_code')?.toUpperCase()];
  const bundleVersion: Detail = [
    'Code Bundle Version',
    bundle.release_version && `v${bundle.release_version}`,
  ];
  const branch: Detail = ['Bundle Source Branch', bundle.project_branch];
  const commit: Detail = ['Source Commit', bundle.commit_hash];
  const session: Detail[] = [
    ['API Version', phoneStorage.getItem('k7r_dm_report_name')],
    ['Last Login', lastLogin],
    ['Last Unlock', dayjs(lastUnlock).isBefore(lastLogin) ? lastLogin : lastUnlock],
    ['Proxy', phoneStorage.getItem('k7r_dm_proxy_location')],
    ['MPages Service', app.cernerApiUrl],
    ['Domain', app.domain],
    ['Auth Type', app.authType],
  ];

  const known = (details: Detail[]) => details.filter(([, value]) => value);
  const write = (details: Detail[]) =>
    details.map(([label, value]) => `${label}: ${value ?? null}\n`).join('');
  return {
    shown: [version, ...known([system]), user, ...known([site, bundleVersion, branch, commit]), ...session],
    copied:
      write([version, user, ...session, ...known([system]), site]) +
      write(known([bundleVersion, branch, commit])).trimEnd(),
  };
}

async function copyText(app: DAXELMobile, text: string): Promise<void> {
  try {
    await (phone()?.copyText(text) ?? navigator.clipboard.writeText(text));
  } catch (error) {
    console.error('The clipboard is not available:', phoneError(error).message);
    app.showNotification('The About details could not be copied.', { type: 'error' });
    return;
  }
  app.showNotification(
    markup`<p><b><big>Details Copied.</big></b></p><p>The About details have been copied and you can now paste them where needed.</p>`,
    { type: 'success' },
  );
}
