import type { DAXELMobile } from '../app/DAXELMobile';

/** Opens the page that the address names. For now it knows the two main pages. */
export class DMRouteStartPage {
  readonly parent: DAXELMobile;

  constructor(parent: DAXELMobile) {
    this.parent = parent;
  }

  /** Without a hash it takes the address's own. A tapped notification comes along as additional data. */
  open(locationHash = window.location.hash.slice(1), _additionalData?: object): void {
    if (!this.parent.loggedIn) return;
    const { jqInboxPage, jqPtListPage } = this.parent;
    const page = (locationHash === 'inbox' && jqInboxPage) || jqPtListPage;
    if (page) this.parent.openPage(page);
  }
}
