import { newestCopy } from '../app/pageCopies';
import type { Asker } from '../app/requests/ask';
import { markup, pages } from '../ui';
import { confirmItems } from './confirmItems';
import { coSign, labelOf, type Outcome, type RefusedOrder, refuse } from './folderActions';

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

/** Co-signs or refuses an order once the user has confirmed it, and tells how that went. True when it is done. */
export async function decideOrder(
  asker: Asker,
  order: RefusedOrder,
  action: keyof typeof actions,
): Promise<boolean> {
  const { parent } = asker;
  const { title, text, done } = actions[action];
  const isRefusal = action === 'REJECT';
  const question = { title, text, items: [order], is_danger: isRefusal, display_reject_section: isRefusal };
  const reason = await confirmItems(parent, question);
  const page = pages.active;
  if (!reason || !page) return false;

  const uncover = parent.showLoad(page);
  const [outcome] = isRefusal ? await refuse(asker, [order], reason) : await coSign(asker, [order]);
  uncover();
  if (outcome?.outcome === 'done') {
    parent.mediator.broadcast('RejectedOrCosignedOrder', [order.order_id]);
    const told = [labelOf(order), outcome.words].filter(Boolean).map(line => markup`<p>${line}</p>`);
    parent.showNotification(markup`<p><b><big>${done}</big></b></p>${told}`, { type: 'success' });
    return true;
  }
  if (outcome) tellFailure(asker, outcome, action, newestCopy(page) === pages.active);
  return false;
}

function tellFailure(
  { parent }: Asker,
  { item, outcome, words }: Outcome<RefusedOrder>,
  action: keyof typeof actions,
  isOnScreen: boolean,
): void {
  const { verb, doing, past } = actions[action];
  const text =
    outcome === 'unknown'
      ? `It is not known whether the order was ${past}: no answer has come. The next try looks first.`
      : `Please try again. If this error continues to occur, please try ${doing} in PowerChart Message Center and/or contact IT Services.`;
  const message = markup`
    <h3 class="ui-error"><ui-icon name="error"></ui-icon>Failed to ${verb} the order</h3>
    <p><b>${labelOf(item)}</b></p>
    <p>${text}</p>
    ${outcome === 'refused' && words && markup`<p class="ui-soft"><small>${words}</small></p>`}`;
  // Who has gone on is not interrupted.
  if (!isOnScreen) {
    parent.showNotification(message, { type: 'error', timeout: 8000 });
    return;
  }
  const popup = markup`
    <div data-over>
      ${message}
      <div class="ui-buttons"><button type="button" class="ui-button ui-primary" data-close>OK</button></div>
    </div>`.toElement();
  parent.showPopup(popup, true);
}
