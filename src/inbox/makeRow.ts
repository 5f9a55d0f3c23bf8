import type { DAXELMobile } from '../app/DAXELMobile';
import type { InboxRow, RowList } from '../inboxitems/InboxRow';
import { type InboxItem, isConversation, isReminder } from '../inboxitems/items';
import { DMInboxListItem } from '../messagecenter/DMInboxListItem';
import { folderRows } from '../messagecenter/folderRows';
import { screenClass } from '../start';

export function makeRow(folder: string, parent: DAXELMobile, item: InboxItem, list: RowList): InboxRow {
  if (isReminder(item)) return new (screenClass('DMInboxListItemNotify'))(parent, item, list);
  if (isConversation(item)) return new (screenClass('DMInboxListItemConversation'))(parent, item, list);
  // A site may have folders of other names.
  const Row = new Map(Object.entries(folderRows)).get(folder) ?? DMInboxListItem;
  return new Row(parent, item, list);
}
