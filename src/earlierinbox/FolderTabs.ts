import { DMInboxMessageCenterPanel } from '../inbox/DMInboxMessageCenterPanel';
import type { InboxSelector } from './events';

/** The folders, which the inbox changes when it hears of it. */
export class FolderTabs extends DMInboxMessageCenterPanel {
  protected override _choose(folder: string): void {
    if (folder === this._data.message_folder_selected) return;
    const selector = folder === 'notify' ? 'inbox' : (folder as InboxSelector);
    this.parent.mediator.broadcast('UIPanelChanged', [selector]);
  }
}
