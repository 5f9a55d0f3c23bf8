import type { DAXELMobile } from '../app/DAXELMobile';
import type { MessageCenterItem } from '../messagecenter/records';
import { screenClass } from '../start';
import { DMInboxListItemDocument } from './DMInboxListItemDocument';
import { DMInboxListItemResults } from './DMInboxListItemResults';
import type { FolderRow } from './FolderRow';
import type { InboxRow, RowArguments, RowList } from './InboxRow';
import { type InboxItem, isConversation, isReminder } from './items';

type FolderKind = 'documents' | 'results' | 'messages' | 'orders';

/** The row of each kind of item in the health record's folders. A class of another area is registered in `screens.ts` and named here. */
export const folderRows: Record<FolderKind, (...row: RowArguments<MessageCenterItem>) => FolderRow> = {
  documents: (...row) => new DMInboxListItemDocument(...row),
  results: (...row) => new DMInboxListItemResults(...row),
  messages: (...row) => new (screenClass('DMInboxListItemMessages'))(...row),
  orders: (...row) => new (screenClass('DMInboxListItemOrders'))(...row),
};

export function makeRow(folder: string, parent: DAXELMobile, item: InboxItem, list: RowList): InboxRow {
  if (isReminder(item)) return new (screenClass('DMInboxListItemNotify'))(parent, item, list);
  if (isConversation(item)) return new (screenClass('DMInboxListItemConversation'))(parent, item, list);
  const ofFolder = new Map(Object.entries(folderRows)).get(folder);
  // A site may have folders of other names.
  return ofFolder?.(parent, item, list) ?? new (screenClass('DMInboxListItem'))(parent, item, list);
}
