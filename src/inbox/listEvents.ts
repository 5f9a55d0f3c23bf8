import type { MediatorHandlers } from '../app/MediatorEvents';
import { observable } from '../framework';
import { type InboxItem, isReminder } from '../inboxitems/items';
import type { ReminderChange } from '../reminders/events';
import type { DMInboxList } from './DMInboxList';

/** What other screens tell the list of: each finds its items by the ids that the event names. */
export function listEvents(list: DMInboxList): MediatorHandlers {
  const { counters } = list;

  const removeAll = (isMeant: (item: InboxItem) => boolean) =>
    list.remove(...list.items.listed.filter(isMeant));
  // An order may have the same number as another's task: by now its folder may show.
  const removeItems = (items: { id: number }[]) =>
    removeAll(item => 'task_id' in item && items.some(({ id }) => id === item.task_id));
  const removeOrders = (ids: number[], notifications?: number[]) =>
    removeAll(
      item =>
        'order_id' in item &&
        ids.includes(item.order_id) &&
        (notifications?.includes(item.order_notification_id) ?? true),
    );

  const changeReminder = (id: number, changes: ReminderChange) => {
    const reminder = list.items.find(item => isReminder(item) && item.reminder_id === id);
    if (reminder) Object.assign(observable(reminder), changes);
    return reminder;
  };

  return {
    onInboxSettingsChange: () => list.followSettings(),
    onOpenInbox: () => list.loads.followTime(),
    onRefreshInboxList: () => list._reloadInboxList(),
    onMessageCenterItemUpdated: () => list._reloadInboxList(),
    onNewsMissed: () => list._reloadInboxList(),
    onRefreshInboxMessageCenter: () => counters.refresh(),

    onSearchInInboxList: text => list.search(text),
    onFilterInboxList: filter_type => list.choose({ filter_type }),
    onSortInboxList: (sort_type, sort_direction) => list.choose({ sort_type, sort_direction }),
    // A change of folder would end the filter.
    onInboxCriticalBannerClicked: filter => list.open('notify', filter),

    onReminderChanged: (id, changes) => {
      const reminder = changeReminder(id, changes);
      if (changes.dismissed_ind !== 0) return;
      // One that was dismissed has no row that would tell of it, or has left the list.
      if (reminder) list.show();
      else list._reloadInboxList();
    },
    onDismissedReminder: id => {
      changeReminder(id, { dismissed_ind: 1 });
      list.show();
    },
    onTagIndicatorChanged: (id, followup_tag_ind) => {
      const reminder = changeReminder(id, { followup_tag_ind });
      if (reminder && list._data.filter_type === 'FOLLOW_UP') list.remove(reminder);
    },
    onNotifyItemsUpdatedInBatch: items => {
      for (const { reminder_id, data } of items) {
        const { read_ind, dismissed_ind } = data;
        changeReminder(reminder_id, { read_ind, dismissed_ind });
      }
      counters.refresh();
      list.show();
    },

    onRejectedOrCosignedOrder: (id, notification) =>
      removeOrders([id], notification === undefined ? undefined : [notification]),
    onRejectedOrCosignedBatchOrder: removeOrders,
    onMessageCenterItemDeleted: (id, isGone) => {
      if (isGone) removeItems([{ id }]);
      else counters.refresh();
    },
    onMessageCenterListItemsDeleted: removeItems,
    onMessageCenterEndorsedItems: removeItems,
    // By now another folder may show, with a result of the same event.
    onRejectedDocumentsMessageCenterItemsInBatch: items =>
      removeAll(
        item =>
          'notification_uid' in item &&
          items.some(
            ({ event_id, notification_uid = item.notification_uid }) =>
              event_id === item.event_id && notification_uid === item.notification_uid,
          ),
      ),
    onMessageCenterItemStatusUpdated: items => {
      for (const { id, status, order_notification_id } of items) {
        const item = list.items.find(
          it =>
            'order_id' in it &&
            (it.order_id || it.task_id) === id &&
            (order_notification_id ?? it.order_notification_id) === it.order_notification_id,
        );
        if (item)
          Object.assign(observable(item), {
            task_status: status.toLowerCase(),
            task_status_meaning: status.toUpperCase(),
          });
      }
      counters.refresh();
    },
  };
}
