import type { Asker } from '../app/requests/ask';
import { recordsOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import type { CheckedInboxItem } from '../inboxitems/CheckedInboxItem';
import { clearNotifications } from '../inboxitems/clearNotifications';
import { isUnanswered } from '../inboxitems/items';
import { markup } from '../ui';
import { confirmItems } from './confirmItems';
import { changeResults, changeStatus, coSign, refuse, rejectDocuments } from './folderActions';
import { labelOf, type Outcome } from './named';
import { tellBatchResult } from './tellBatchResult';
import { waitHere } from './waitHere';
import { whyRejected } from './whyRejected';

export interface BatchAction {
  icon: string;
  label: string;
  isDanger?: boolean;
  /** What the folder's items wait for. */
  isMain?: boolean;
  run(): Promise<void>;
}

type ReminderChange = { read_ind: number } | { dismissed_ind: number };

const isOpened = ({ status }: CheckedInboxItem) => String(status).toUpperCase() === 'OPENED';

/**
 * What can be done with the ticked items of a folder, with all at once. An action keeps these items and this folder
 * from its question to its answer, whatever is ticked or shown by then.
 */
export class InboxBatch {
  constructor(
    private readonly _asker: Asker,
    private readonly _folder: string,
    private readonly _items: readonly CheckedInboxItem[],
    /** Takes the ticks off what is done; the others keep theirs. */
    private readonly _uncheck: (ids: readonly number[]) => void,
  ) {}

  get actions(): BatchAction[] {
    const label = this._readLabel;
    const read = { icon: label === 'Unread' ? 'mail' : 'read', label, run: () => this._toggleRead() };
    const reject = { icon: 'forbidden', label: 'Reject', isDanger: true };
    switch (this._folder) {
      case 'orders':
        return [
          { icon: 'sign', label: 'Co-sign', isMain: true, run: () => this._coSignOrder() },
          { ...reject, run: () => this._rejectOrder() },
          read,
        ];
      case 'documents':
        return [{ ...reject, run: () => this._rejectDocuments() }, read];
      case 'messages':
        return [{ icon: 'trash', label: 'Delete', isDanger: true, run: () => this._delete() }, read];
      case 'notify':
        return [
          {
            icon: 'dismiss',
            label: dismissLabel(this._items),
            run: () => this._toggleDismissNotifyStatus(),
          },
          read,
        ];
      case 'results':
        return [read];
      default:
        return [];
    }
  }

  // Orders

  private async _coSignOrder(): Promise<void> {
    const { length } = this._items;
    const isConfirmed = await this._confirm(
      'Co-sign Action',
      `You are about to co-sign ${count(length, 'order')}. This cannot be undone. Do you want to proceed?`,
    );
    if (isConfirmed) await this._carryOut('Co-sign', coSign(this._asker, this._items), this._ordersDone);
  }

  private async _rejectOrder(): Promise<void> {
    const reason = await confirmItems(this._asker.parent, {
      title: 'Reject order',
      text: 'Please enter the reason for rejecting this item:',
      items: [...this._items],
      is_danger: true,
      display_reject_section: true,
    });
    if (reason) await this._carryOut('Reject', refuse(this._asker, this._items, reason), this._ordersDone);
  }

  private readonly _ordersDone = (done: CheckedInboxItem[]) =>
    this._asker.parent.mediator.broadcast('RejectedOrCosignedBatchOrder', [
      done.map(({ order_id }) => order_id),
      done.map(({ order_notification_id }) => order_notification_id),
    ]);

  // Documents, messages and results

  private async _rejectDocuments(): Promise<void> {
    const { parent } = this._asker;
    const reason = await whyRejected(parent, [...this._items]);
    if (reason === undefined) return;
    await this._carryOut('Reject', rejectDocuments(this._asker, this._items, reason), done =>
      parent.mediator.broadcast('RejectedDocumentsMessageCenterItemsInBatch', [done]),
    );
  }

  private async _delete(): Promise<void> {
    const { length } = this._items;
    const isConfirmed = await this._confirm(
      'Delete Action',
      `You are about to delete ${count(length, 'item')}. This cannot be undone. Do you want to proceed?`,
      true,
    );
    if (!isConfirmed) return;
    await this._carryOut('Delete', changeStatus(this._asker, 'MESSAGES', this._items, 'DELETED'), done =>
      this._asker.parent.mediator.broadcast('MessageCenterListItemsDeleted', [done]),
    );
  }

  private get _readLabel(): string {
    const isRead = (item: CheckedInboxItem) =>
      this._folder === 'notify' ? item.status !== 0 : isOpened(item);
    const read = this._items.filter(isRead).length;
    if (read === 0) return 'Read';
    return read === this._items.length ? 'Unread' : 'Read/Unread';
  }

  private async _toggleRead(): Promise<void> {
    const { _asker: asker, _items: items, _readLabel: label } = this;
    if (this._folder === 'notify') {
      const read_ind = items.every(item => item.status === 1) ? 0 : 1;
      await this._changeReminders(label, '_changeReadIndicatorNotifyCheckedItems', items, () => ({
        read_ind,
      }));
      return;
    }
    const status = items.every(isOpened) ? 'PENDING' : 'OPENED';
    const tell = (done: readonly CheckedInboxItem[]) => {
      const changed = done.map(({ id, order_notification_id }) => ({ id, order_notification_id, status }));
      asker.parent.mediator.broadcast('MessageCenterItemStatusUpdated', [changed]);
    };
    if (this._folder === 'orders') {
      // Only the phone knows it of an order.
      tell(items);
      this._uncheck(items.map(({ id }) => id));
    } else if (this._folder === 'results')
      await this._carryOut(label, changeResults(asker, items, status), tell);
    else {
      const folder = this._folder === 'messages' ? 'MESSAGES' : 'DOCUMENTS';
      await this._carryOut(label, changeStatus(asker, folder, items, status), tell);
    }
  }

  // Alerts

  private async _toggleDismissNotifyStatus(): Promise<void> {
    const held = this._items.filter(({ dismissed_ind, item }) => !dismissed_ind && isUnanswered(item));
    const items = this._items.filter(item => !held.includes(item));
    const restored = items.filter(({ dismissed_ind }) => dismissed_ind).length;
    if (items.length > 1) {
      const parts = [
        items.length > restored && `dismiss ${items.length - restored}`,
        restored > 0 && `restore ${restored}`,
      ].filter(Boolean);
      const text = `You are about to ${parts.join(' and ')} items. Do you want to proceed?`;
      if (!(await this._confirm(`${dismissLabel(items)} Action`, text, false, items))) return;
    }
    await this._changeReminders(
      dismissLabel(this._items),
      '_toggleDismissNotifyStatus',
      items,
      ({ dismissed_ind }) => ({ dismissed_ind: dismissed_ind ? 0 : 1 }),
      held.map(item => ({
        item,
        name: labelOf(item),
        outcome: 'refused',
        words: 'A critical result must be acknowledged or rejected first.',
      })),
    );
  }

  private async _changeReminders(
    label: string,
    method: string,
    items: readonly CheckedInboxItem[],
    changeOf: (item: CheckedInboxItem) => ReminderChange,
    held: Outcome<CheckedInboxItem>[] = [],
  ): Promise<void> {
    const { parent, className } = this._asker;
    const changed = new Map<number, Record<string, unknown>>();
    const change = async () => {
      if (items.length === 0) return held;
      const list = items.map(item => ({ reminder_id: item.id, ...changeOf(item) }));
      const { items: outcomes, reply } = await store(
        { parent, className },
        method,
        '/reminder/update',
        { list },
        {
          items: items.map(item => ({
            id: item.id,
            name: labelOf(item),
            encntr_id: item.encounter_id,
            item,
            ...changeOf(item),
          })),
          idName: 'reminder_id',
          needsStatus: true,
        },
      );
      for (const record of recordsOf(reply?.list)) changed.set(Number(record.reminder_id), record);
      return [...held, ...outcomes];
    };
    await this._carryOut(label, change(), done => {
      const isOver = (item: CheckedInboxItem) => Object.values(changeOf(item)).includes(1);
      for (const it of done.filter(isOver)) clearNotifications(parent, it.item);
      parent.mediator.broadcast('NotifyItemsUpdatedInBatch', [
        done.map(item => {
          const { id: reminder_id, status, dismissed_ind } = item;
          const data = {
            read_ind: Number(status),
            dismissed_ind,
            ...changeOf(item),
            ...changed.get(reminder_id),
          };
          return { reminder_id, data };
        }),
      ]);
    });
  }

  // All

  private async _confirm(title: string, text: string, is_danger = false, items = this._items) {
    const question = { title, text, is_danger, items: [...items] };
    return Boolean(await confirmItems(this._asker.parent, question));
  }

  private async _carryOut(
    label: string,
    work: Promise<Outcome<CheckedInboxItem>[]>,
    tellDone: (done: CheckedInboxItem[]) => void,
  ): Promise<void> {
    const { parent } = this._asker;
    const { result: outcomes, hasWaited } = await waitHere(parent, work);
    const done = outcomes.filter(({ outcome }) => outcome === 'done').map(({ item }) => item);
    if (done.length > 0) {
      this._uncheck(done.map(({ id }) => id));
      tellDone(done);
    }
    if (outcomes.every(({ outcome, isFound }) => outcome === 'done' && !isFound)) {
      // Who has gone on may have begun something else with others, or with the same.
      const names = hasWaited ? [] : someOf(outcomes.map(({ name }) => name));
      const told = ['Batch action was successful', ...names].map(line => markup`<p>${line}</p>`);
      parent.showNotification(markup`<p><b>${label}</b></p>${told}`, { type: 'success' });
    } else tellBatchResult(parent, label, outcomes, hasWaited);
  }
}

function dismissLabel(items: readonly CheckedInboxItem[]): string {
  const dismissed = items.filter(({ dismissed_ind }) => dismissed_ind).length;
  if (dismissed === 0) return 'Dismiss';
  return dismissed === items.length ? 'Restore' : 'Dismiss/Restore';
}

/** As many as leave the page below in sight. */
function someOf(names: readonly string[]): string[] {
  return names.length > 4 ? [...names.slice(0, 3), `and ${names.length - 3} more`] : [...names];
}

function count(number: number, thing: string): string {
  return `${number} ${thing}${number === 1 ? '' : 's'}`;
}
