import { freshEntry } from '../app/session/entry';
import { runningBundleId } from '../start';
import { type Markup, markup } from '../ui';
import './signInPage.css';

interface SignInPageOptions {
  className?: string;
  appVersion?: string;
}

/** The frame that the pages of the way in share. */
export function signInPage(
  content: Markup,
  { className = '', appVersion }: SignInPageOptions = {},
): HTMLElement {
  const bundleId = appVersion && runningBundleId();
  const page = markup`
    <div class="ui-page k7r-dm-sign-in ${className}" data-outside>
      <header class="ui-header"><h1>DAXEL Mobile</h1></header>
      <main class="ui-content">${content}</main>
      <footer class="ui-footer">
        <span>
          Made by DAXEL ${appVersion && markup`<small>(v${appVersion})</small>`}
          ${bundleId && markup`<small class="k7r-dm-bundle-version">${bundleId}</small>`}
        </span>
      </footer>
    </div>`.toElement();
  forgetUnsent(page);
  return page;
}

/** A password that was typed and not sent would let in whoever takes up the phone hours later. */
function forgetUnsent(page: HTMLElement): void {
  let counts = freshEntry();
  const renew = () => {
    counts = freshEntry();
  };
  const look = () => {
    const secrets = page.querySelectorAll<HTMLInputElement>('#k7r-dm-password, #k7r-dm-pin');
    if (!counts()) for (const secret of secrets) secret.value = '';
    renew();
  };
  page.addEventListener('input', renew); // a password manager may have been in front
  for (const act of ['pointerdown', 'keydown', 'click']) page.addEventListener(act, look, { capture: true });
}
