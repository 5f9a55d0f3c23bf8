import './loadingViews.css';
import page from './loadingPage.html?raw';

/** The `loadingTemplate` of a component that is a page: nobody is trapped on it while it loads, or when that fails. */
export const loadingPage = page;

export const loadingSpinner = `<div class="k7r-dm-loading" role="status">
  <span class="ui-spinner"></span><span class="ui-unseen">Loading</span>
</div>`;
