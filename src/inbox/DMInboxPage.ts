import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';
import { markup } from '../ui';

interface InboxPageData {
  is_inbox_opened_as_quick_notification_viewer?: boolean;
  /** Changes with each tap on a notification, whatever its value. */
  is_inbox_opened_by_pressed_notification?: boolean;
}

/** The place of the inbox page, which is still to come. */
export class DMInboxPage {
  private readonly _page = markup`
    <div class="ui-page" location_hash="inbox">
      <header class="ui-header"><h1>Inbox</h1></header>
      <main class="ui-content"><p>This page is not part of this version yet.</p></main>
    </div>`.toElement();

  constructor(
    readonly parent: DAXELMobile,
    readonly data: InboxPageData = {},
  ) {
    const NavFooter = screenClass('DMNavFooter');
    this._page.append(new NavFooter(parent, {}, { selected_page: 'INBOX' }).render());
  }

  render(): HTMLElement {
    return this._page;
  }

  async whenReady(): Promise<void> {}

  destroy(): void {
    this._page.remove();
  }
}
