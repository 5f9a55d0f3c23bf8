import { isOnScreen } from '../app/pages/pageCopies';
import type { Asker } from '../app/requests/ask';
import { markup, pages } from '../ui';
import { confirmItems } from './confirmItems';
import { describeOrder } from './describeOrder';
import { coSign, type Order, refuse } from './folderActions';
import { labelOf, type Outcome } from './named';
import type { MessageCenterItem } from './records';

const actions = {
  COSIGN: {
    title: 'Co-sign order',
    text: 'Are you sure you want to co-sign this order?',
    done: 'Order co-signed.',
    verb: 'co-sign',
    doing: 'co-signing',
    past: 'co-signed',
  },
  REJECT: {
    title: 'Reject order',
    text: 'Please enter the reason for rejecting this item:',
    done: 'Order rejected.',
    verb: 'refuse',
    doing: 'refusing',
    past: 'refused',
  },
};

type Decided = Parameters<typeof describeOrder>[0] &
  Pick<MessageCenterItem, 'person_name' | 'order_notification_id' | 'encounter_id'> & { folder?: string };

/** Co-signs or refuses an order once the user has confirmed it, and tells how that went. True when it is done. */
export async function decideOrder(
  asker: Asker,
  item: Decided,
  action: keyof typeof actions,
): Promise<boolean> {
  const { parent } = asker;
  const { person_name: patient_name, order_id, order_notification_id, encounter_id, folder } = item;
  const subject = describeOrder(item);
  const order = { patient_name, subject, order_id, order_notification_id, encounter_id, folder };
  const { title, text, done } = actions[action];
  const isRefusal = action === 'REJECT';
  const question = { title, text, items: [order], is_danger: isRefusal, display_reject_section: isRefusal };
  const reason = await confirmItems(parent, question);
  const page = pages.active;
  if (!reason) return false;

  const work = isRefusal ? refuse(asker, [order], reason) : coSign(asker, [order]);
  const [outcome] = await parent.coverWhile(work, page);
  if (outcome?.outcome === 'done') {
    parent.mediator.broadcast('RejectedOrCosignedOrder', [order_id, order_notification_id]);
    const news = outcome.isFound ? 'The order no longer waits for you.' : done;
    const told = [labelOf(order), outcome.words].filter(Boolean).map(line => markup`<p>${line}</p>`);
    const type = outcome.isFound ? 'warn' : 'success';
    const about = `order ${order_id}`;
    parent.showNotification(markup`<p><b><big>${news}</big></b></p>${told}`, { type, about });
    return true;
  }
  if (outcome) tellFailure(asker, outcome, action, !isOnScreen(page));
  return false;
}

function tellFailure(
  { parent }: Asker,
  { item, outcome, words }: Outcome<Order>,
  action: keyof typeof actions,
  isLeft: boolean,
): void {
  const { verb, doing, past } = actions[action];
  const [title, text] =
    outcome === 'unknown'
      ? [`It is not known whether the order was ${past}`, 'The next try looks first.']
      : [
          `Failed to ${verb} the order`,
          `Please try again. If this error continues to occur, please try ${doing} in PowerChart Message Center and/or contact IT Services.`,
        ];
  const message = markup`
    <h3 class="ui-error"><ui-icon name="error"></ui-icon>${title}</h3>
    <p><b>${labelOf(item)}</b></p>
    ${words && markup`<p>${words}</p>`}
    <p class="ui-soft"><small>${text}</small></p>`;
  // Who has gone on is not interrupted.
  if (isLeft) {
    const about = `order ${item.order_id}`;
    parent.showNotification(message, { type: 'error', about, untilRead: true });
    return;
  }
  const popup = markup`
    <div data-over>
      ${message}
      <div class="ui-buttons"><button type="button" class="ui-button ui-primary" data-close>OK</button></div>
    </div>`.toElement();
  parent.showPopup(popup, true);
}
