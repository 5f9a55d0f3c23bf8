import { markup } from '../ui';
import type { DAXELMobile } from './DAXELMobile';

/**
 * A class that holds the place of a screen still to come: its page says so, and leads back. It takes what the
 * screen will be built with. `standIn<HandoffPageData>('Handoff', handoffHash)`
 */
export function standIn<D extends object>(title: string, locationHash?: (data: D) => string) {
  return class {
    constructor(
      readonly parent: DAXELMobile,
      readonly data: D,
    ) {}

    render(): HTMLElement {
      const page = markup`
        <div class="ui-page">
          <header class="ui-header">
            <button type="button" class="ui-icon-button" aria-label="Back"><ui-icon name="back"></ui-icon></button>
            <h1>${title}</h1>
          </header>
          <main class="ui-content"><p>This page is not part of this version yet.</p></main>
        </div>`.toElement();
      if (locationHash) page.setAttribute('location_hash', locationHash(this.data));
      page.querySelector('button')?.addEventListener('click', () => this.parent.goBack());
      return page;
    }
  };
}
