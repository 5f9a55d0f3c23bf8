import { phone } from '../phone';
import { markup, ownMarkup, pages } from '../ui';
import loadingPage from './loadingPage.html?raw';
import './startPages.css';

/** Puts a page on screen before there is an application object: it is the only one. */
export function showOnlyPage(page: HTMLElement): void {
  document.body.replaceChildren(page);
  pages.show(page, { transition: 'none' });
}

const shownLoadingPage = () => document.querySelector('.k7r-jq-dm-loading-app-before-shell-initalization');

export function showLoadingPage(): void {
  if (!shownLoadingPage()) showOnlyPage(ownMarkup(loadingPage).toElement());
}

export function hideLoadingPage(): void {
  shownLoadingPage()?.remove();
}

export function showConfigurationMessage(): void {
  console.error('A required setting is missing from config.js or version.js.');
  const shell = phone();
  shell?.on('ready', () => shell.hideSplash());
  document.body.replaceChildren(
    markup`<main class="k7r_dm_config_missing">
      <h1>Configuration file has not been loaded.</h1>
      <p>Have you copied sample.config to config?</p>
      <p>Are any settings missing from config?</p>
    </main>`.toFragment(),
  );
}
