import type { DAXELMobile } from '../app/DAXELMobile';
import type { ConversationRecord } from '../conversations/records';
import type { MessageCenterItem } from '../messagecenter/records';
import type { ReminderRecord } from '../reminders/records';
import { screenClass } from '../start';
import { DMInboxListItemDocument } from './DMInboxListItemDocument';
import { DMInboxListItemResults } from './DMInboxListItemResults';
import type { InboxRow, RowArguments, RowList } from './InboxRow';
import { type InboxItem, isConversation, isReminder } from './items';

type RowMaker<Item extends InboxItem> = (...row: RowArguments<Item>) => InboxRow;

interface RowClasses {
  reminder: RowMaker<ReminderRecord>;
  conversation: RowMaker<ConversationRecord>;
  documents: RowMaker<MessageCenterItem>;
  results: RowMaker<MessageCenterItem>;
  messages: RowMaker<MessageCenterItem>;
  orders: RowMaker<MessageCenterItem>;
}

/** The row of each kind of item. A class of another area is registered in `screens.ts` and named here. */
const rowClasses: RowClasses = {
  reminder: (...row) => new (screenClass('DMInboxListItemNotify'))(...row),
  conversation: (...row) => new (screenClass('DMInboxListItemConversation'))(...row),
  documents: (...row) => new DMInboxListItemDocument(...row),
  results: (...row) => new DMInboxListItemResults(...row),
  messages: (...row) => new (screenClass('DMInboxListItemMessages'))(...row),
  orders: (...row) => new (screenClass('DMInboxListItemOrders'))(...row),
};

export function makeRow(folder: string, parent: DAXELMobile, item: InboxItem, list: RowList): InboxRow {
  if (isReminder(item)) return rowClasses.reminder(parent, item, list);
  if (isConversation(item)) return rowClasses.conversation(parent, item, list);
  const { documents, results, messages, orders } = rowClasses;
  const ofFolder = new Map(Object.entries({ documents, results, messages, orders })).get(folder);
  // A site may have folders of other names.
  return ofFolder?.(parent, item, list) ?? new (screenClass('DMInboxListItem'))(parent, item, list);
}
