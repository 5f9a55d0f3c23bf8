import type { DAXELMobile } from '../app/DAXELMobile';
import type { InboxRow, RowList } from '../inboxitems/InboxRow';
import { type InboxItem, isConversation, isReminder } from '../inboxitems/items';
import { ConversationRow } from './ConversationRow';
import { FolderItemRow } from './FolderItemRow';
import { ReminderRow } from './ReminderRow';

export function makeEarlierRow(
  folder: string,
  parent: DAXELMobile,
  item: InboxItem,
  list: RowList,
): InboxRow {
  if (isReminder(item)) return new ReminderRow(parent, item, list);
  if (isConversation(item)) return new ConversationRow(parent, item, list);
  return new FolderItemRow(folder, parent, item, list);
}
