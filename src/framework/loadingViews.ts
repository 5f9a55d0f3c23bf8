import './loadingViews.css';
import page from './loadingPage.html?raw';
import { renderTemplate } from './Template';

/** The `loadingTemplate` of a component that is a page: nobody is trapped on it while it loads, or when that fails. */
export const loadingPage = page;

/** The same for `_renderLoading`: on a slow network, too, the user sees at once whom they have tapped, or what is coming. */
export function loadingPageOf(title: string | undefined): HTMLElement {
  return renderTemplate(page, { title }).toElement();
}

export const loadingSpinner = `<div class="k7r-dm-loading" role="status">
  <span class="ui-spinner"></span><span class="ui-unseen">Loading</span>
</div>`;
