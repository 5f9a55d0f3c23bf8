import { type Asker, tryAsk } from '../app/requests/ask';
import { filledListOf, listOf, numberOf } from '../app/requests/reading';
import type { UserPrefs } from '../app/session/sessionResources';
import { type ConversationRecord, readConversation } from '../conversations/records';
import { inboxRequest } from '../inboxitems/inboxRequest';
import { compareByDate, type InboxItem, isSameItem } from '../inboxitems/items';
import { readItem } from '../messagecenter/records';
import { type ReminderRecord, readReminder } from '../reminders/records';
import type { InboxCriteria } from './criteria';
import { matchesFilter } from './matches';

/** How many alerts, and how many conversations, come at a time. */
const batchSize = 50;

/** Where the items of a folder come from. A folder that is loaded anew has a new source: each answer belongs to its own. */
export interface ItemSource {
  /** The next items, in the server's order; nothing when that has failed. `action`: tells the user what has failed. */
  next(action?: string): Promise<InboxItem[] | undefined>;
  readonly hasMore: boolean;
  /** The order on screen, where it isn't the one in which they come. */
  readonly compare?: (item: InboxItem, other: InboxItem) => number;
  /** Whether none that is still to come stands above this one. */
  isSettled(item: InboxItem): boolean;
}

/** How far back the user wants to see; who has not chosen sees 90 days. */
export function lookBackDays({ mobile_message_center_lookback_days: days }: UserPrefs): number {
  return numberOf(days) || 90;
}

export function sourceOf(asker: Asker, folder: string, criteria: InboxCriteria): ItemSource {
  if (folder === 'notify') return new NotifySource(asker, criteria);
  return new FolderSource(asker, folder.toUpperCase());
}

/** A folder of the health record comes whole. */
class FolderSource implements ItemSource {
  hasMore = true;

  constructor(
    private readonly _asker: Asker,
    private readonly _type: string,
  ) {}

  async next(action?: string): Promise<InboxItem[] | undefined> {
    const days = lookBackDays(this._asker.parent.userPrefs);
    const request = { type: this._type, mobile_message_center_lookback_days: days };
    const reply = await tryAsk(this._asker, '_getMessageCenterList', '/message_center/folder/get', request, {
      action,
    });
    if (reply) this.hasMore = false;
    return reply && filledListOf(item => readItem(item, this._type))(reply.list);
  }

  isSettled(): boolean {
    return true;
  }
}

/** One of the two kinds in "notify". The server tells them apart by their last one when it is asked for more. */
class Kind<Item extends InboxItem> {
  /** As it came: a new message changes the one that is listed. */
  last: Item | undefined;

  constructor(public hasMore: boolean) {}

  /** A server may give fewer than it was asked for: only when nothing new comes it has no more. */
  take(batch: Item[]): Item[] {
    const last = batch.at(-1);
    this.hasMore &&= last !== undefined && !isSameItem(last, this.last);
    this.last = last ? { ...last } : this.last;
    return batch;
  }
}

/** Alerts and conversations come in batches, each with the next of both. */
export class NotifySource implements ItemSource {
  private readonly _reminders: Kind<ReminderRecord>;
  private readonly _conversations: Kind<ConversationRecord>;
  /** Only for the order by date: in the others, each batch stands below the one before. */
  readonly compare: ItemSource['compare'];

  constructor(
    private readonly _asker: Asker,
    private readonly _criteria: InboxCriteria,
    private readonly _size = batchSize,
  ) {
    this._reminders = new Kind(_asker.parent.featureEnabled('REMINDERS'));
    this._conversations = new Kind(_asker.parent.featureEnabled('MESSAGING'));
    if (_criteria.sort_type === 'DATE') this.compare = compareByDate(_criteria);
  }

  get hasMore(): boolean {
    return this._reminders.hasMore || this._conversations.hasMore;
  }

  async next(action?: string): Promise<InboxItem[] | undefined> {
    const { parent } = this._asker;
    const request = {
      ...inboxRequest(parent.userPrefs),
      ...this._criteria,
      max_num_conversations: this._size,
      max_num_reminders: this._size,
      last_message_id: this._conversations.last?.last_message.message_id ?? null,
      last_reminder_id: this._reminders.last?.reminder_id ?? null,
    };
    const reply = await tryAsk(this._asker, '_getInboxList', '/inbox/read', request, { action });
    if (!reply) return undefined;
    const conversations = this._conversations.take(filledListOf(readConversation)(reply.conversations));
    const reminders = this._reminders.take(filledListOf(readReminder)(reply.reminders));
    return this._joined(
      parent.featureEnabled('MESSAGING') ? conversations : [],
      parent.featureEnabled('REMINDERS') ? reminders : [],
    );
  }

  /** The server has sorted each by itself. Messages come first, but not above what the user has sorted for. */
  private _joined(messages: InboxItem[], alerts: InboxItem[]): InboxItem[] {
    const { sort_type, sort_direction } = this._criteria;
    const wanted = ({ DATE: '', CRITICAL: 'CRITICAL_RESULT', UNREAD: 'UNREAD' } as const)[sort_type];
    const isLate = (item: InboxItem) => matchesFilter(item, wanted) === (sort_direction === 'ASC');
    const joined: InboxItem[] = [];
    for (const alert of alerts) {
      while (messages[0] && isLate(messages[0]) <= isLate(alert)) joined.push(...messages.splice(0, 1));
      joined.push(alert);
    }
    return [...joined, ...messages];
  }

  isSettled(item: InboxItem): boolean {
    const { compare } = this;
    if (!compare) return true;
    return [this._reminders, this._conversations].every(
      ({ hasMore, last }) => !hasMore || !last || compare(item, last) <= 0,
    );
  }
}

/** One that has not been loaded, however old it is. */
export async function findConversation(
  asker: Asker,
  id: number,
  criteria: InboxCriteria,
): Promise<ConversationRecord | undefined> {
  const request = {
    ...inboxRequest(asker.parent.userPrefs),
    ...criteria,
    inbox_show_hours_back: 0,
    max_num_conversations: null,
    max_num_reminders: batchSize,
    last_message_id: null,
    last_reminder_id: null,
  };
  const reply = await tryAsk(asker, 'onNewMessage', '/inbox/read', request);
  return listOf(readConversation)(reply?.conversations).find(it => it.conversation_id === id);
}
