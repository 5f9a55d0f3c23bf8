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
  return markup`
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
}
