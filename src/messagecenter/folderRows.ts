import type { RowArguments } from '../inboxitems/InboxRow';
import { DMInboxListItemDocument } from './DMInboxListItemDocument';
import { DMInboxListItemMessages } from './DMInboxListItemMessages';
import { DMInboxListItemOrders } from './DMInboxListItemOrders';
import { DMInboxListItemResults } from './DMInboxListItemResults';
import type { FolderRow } from './FolderRow';
import type { MessageCenterItem } from './records';

type FolderKind = 'documents' | 'results' | 'messages' | 'orders';

/** The row of each kind of item. */
export const folderRows: Record<FolderKind, new (...row: RowArguments<MessageCenterItem>) => FolderRow> = {
  documents: DMInboxListItemDocument,
  results: DMInboxListItemResults,
  messages: DMInboxListItemMessages,
  orders: DMInboxListItemOrders,
};
