import { tryAsk } from '../app/requests/ask';
import type { AnyComponent } from '../framework';
import { pages } from '../ui';
import { DMNotifyPopup } from './DMNotifyPopup';
import type { NotifySubscription } from './subscriptionResources';
import { historyEntry, type SubscriptionHistoryEntry } from './subscriptionTexts';

const histories = new WeakMap<AnyComponent, SubscriptionHistoryEntry[]>();

/** Shows a row's subscription with the alerts that it has raised; these are asked for once. */
export async function openSubscriptionDetails(
  row: AnyComponent,
  subscription_type: 'ADHOC' | 'TEMPLATE',
  subscription: NotifySubscription,
): Promise<void> {
  const { parent } = row;
  const page = pages.active;
  let history = histories.get(row);
  if (!history) {
    const request = { subscribe_id: subscription.subscribe_id, filter_user_ind: 1 as const };
    const asker = { parent, className: row.className }; // the row may be drawn anew meanwhile
    const answer = tryAsk(asker, '_getSubscriptionHistory', '/subscription/history/get', request);
    const reply = await parent.coverWhile(answer);
    history = reply?.reminders.map(reminder => historyEntry(parent, reminder));
    if (history) histories.set(row, history);
  }
  if (pages.active !== page) return; // the user has gone on
  const popup = new DMNotifyPopup(parent, {
    subscription_type,
    data_element: subscription,
    history_list: history ?? [],
  });
  parent.showPopup(popup.render(), true);
}
