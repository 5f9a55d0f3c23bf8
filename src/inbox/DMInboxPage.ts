import type { DAXELMobile } from '../app/DAXELMobile';
import { forgetWish } from '../app/pages/wishes';
import { ComponentBase, type ComponentDefaults, loadingPage, type Resolve, watch } from '../framework';
import type { DMNavFooter } from '../navigation/DMNavFooter';
import { isIntroductionWanted } from '../navigation/introduction';
import { readReminder } from '../reminders/records';
import { screenClass } from '../start';
import { DMInboxEducationalOverlay } from './DMInboxEducationalOverlay';
import { DMInboxHeader } from './DMInboxHeader';
import { DMInboxList } from './DMInboxList';
import template from './DMInboxPage.html?raw';

interface InboxPageData {
  show_overlay: boolean;
  /** It shows the alerts of a notification alone, and each of its controls asks for the sign-in first. */
  is_inbox_opened_as_quick_notification_viewer: boolean;
  /** 0: several. A change shows what the next member holds. */
  reminder_id_to_display_in_notification_viewer: number | null;
  reminder_data_to_display_in_notification_viewer: object | object[] | null;
  /** Changes with each tap on a notification, whatever its value. */
  is_inbox_opened_by_pressed_notification: boolean;
  /** The one tapped last. */
  pressed_notification?: object;
}

const defaults: ComponentDefaults<DMInboxPage> = {
  templates: { k7r_tpl_dm_inbox_container: template },
  loadingTemplate: loadingPage,
  uiBindings: {
    show_overlay: ['.k7r-dm-inbox-introduction'],
    is_inbox_opened_as_quick_notification_viewer: ['.k7r-dm-inbox-viewer'],
  },
  dataBindings: {
    is_inbox_opened_by_pressed_notification: { methods: ['_showTapped'], after: true },
    reminder_id_to_display_in_notification_viewer: { methods: ['_displayNotificationViewer'], after: true },
  },
  data: {
    is_inbox_opened_as_quick_notification_viewer: false,
    reminder_id_to_display_in_notification_viewer: null,
    reminder_data_to_display_in_notification_viewer: null,
    is_inbox_opened_by_pressed_notification: false,
  },
};

/** The second main page: what waits for the user. */
export class DMInboxPage extends ComponentBase<InboxPageData> {
  readonly inboxList: DMInboxList;
  private readonly _header: DMInboxHeader;
  private readonly _footer: DMNavFooter;
  private readonly _introduction: DMInboxEducationalOverlay | undefined;

  constructor(parent: DAXELMobile, data?: Partial<InboxPageData>) {
    const show_overlay = isIntroductionWanted('show_inbox_educational_overlay');
    super('DMInboxPage', defaults, parent, { show_overlay, ...data });
    if (show_overlay) {
      this._introduction = new DMInboxEducationalOverlay(parent, this.data);
      this.registerChild(this._introduction, 'inbox-educational-overlay');
    }
    const list = new DMInboxList(parent);
    this.inboxList = list;
    this.registerChild(list, 'inbox-list');
    const NavPanel = screenClass('DMNavPanel');
    this._header = new DMInboxHeader(parent, new NavPanel(parent, 'INBOX'), list);
    this.registerChild(this._header, 'inbox-header');
    const NavFooter = screenClass('DMNavFooter');
    this._footer = new NavFooter(parent, list, { selected_page: 'INBOX' });
    this.registerChild(this._footer, 'inbox-footer');
    const onNewUnreadItemsCount = (unread_items_count: number, important_ind: number) =>
      void Object.assign(this._footer.data, { unread_items_count, important_ind });
    parent.mediator.add('DMInboxPage', { onNewUnreadItemsCount }, this);
    watch(list.data, () => this._tellFooter(), { batch: true, signal: this.signal });
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_inbox_container', this._data);
    page.addEventListener('click', tap => this._keepFromViewer(tap), { capture: true });
    page.addEventListener('backkey', press => {
      if (this._closeWhatIsOpen()) press.preventDefault();
    });
    return page;
  }

  // The alerts of a notification, before the sign-in

  _displayNotificationViewer(resolve: Resolve): void {
    const { is_inbox_opened_as_quick_notification_viewer: isViewer } = this._data;
    const alerts = [this._data.reminder_data_to_display_in_notification_viewer ?? []].flat();
    if (isViewer) {
      this._introduction?.close();
      this.inboxList.view(alerts.map(readReminder));
    }
    resolve();
  }

  /** Once the user has signed in. */
  _hideNotificationViewer(): void {
    const { parent, data } = this;
    window.appWasOpenedByTappedNotification = false;
    parent.resetHistory(); // the way back must not lead to the sign-in
    parent.mediator.broadcast('OpenInbox');
    data.is_inbox_opened_as_quick_notification_viewer = false;
    data.reminder_id_to_display_in_notification_viewer = null;
    data.reminder_data_to_display_in_notification_viewer = null;
    this.inboxList.view();
  }

  /** What is no row leads to the whole inbox. */
  private _keepFromViewer(tap: MouseEvent): void {
    const { inboxList: list, _data: data } = this;
    if (!data.is_inbox_opened_as_quick_notification_viewer) return;
    if (tap.target instanceof Node && list.rows.element.contains(tap.target)) return;
    tap.stopPropagation();
    tap.preventDefault();
    list.whenSignedIn(() => {});
  }

  /** For the phone's back key. False when the page can be left. */
  private _closeWhatIsOpen(): boolean {
    const { inboxList: list } = this;
    if (this._data.show_overlay) {
      this._introduction?.close();
      return true;
    }
    if (list._data.checked_inbox_items.length === 0) return this._header.closeSearch();
    list.checkAllInboxItems(false);
    return true;
  }

  private _tellFooter(): void {
    const { is_refreshing, message, message_folder_selected, checked_inbox_items } = this.inboxList._data;
    Object.assign(this._footer.data, {
      is_inbox_page_refreshing_list: is_refreshing || message === 'loading',
      message_folder_selected,
      checked_inbox_items,
      is_at_least_an_inbox_item_checked: checked_inbox_items.length > 0,
    });
  }

  /** Alerts are in "notify", whatever was shown, searched or filtered before. */
  _showTapped(resolve: Resolve): void {
    forgetWish(); // the alert of another patient may be about to open
    this._introduction?.close();
    this.inboxList.openTapped(this._data.pressed_notification ?? {});
    resolve();
  }
}
