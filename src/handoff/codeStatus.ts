import type { CodeStatusOrder } from '../records/demographics';

/** What to do if the patient's heart stops, in a few words. */
export interface CodeStatus {
  order: string;
  details: string;
  /** Do not attempt resuscitation: only when all orders say so. */
  isDnar: boolean;
}

/** What an order's own name may say, and by which words its detail says as much, or overrules it. */
const levels = [
  { name: /full/i, detail: /full|dnar|do not attempt/i },
  { name: /dnar|do not attempt/i, detail: /dnar|do not attempt/i },
  { name: /dnr|do not resus/i, detail: /dna?r|do not (attempt|resus)/i },
];

/** The order in words, and what else is known of it. */
function parseDetails({ order_as, order_detail }: CodeStatusOrder): [order: string, details: string] {
  const start = order_detail.indexOf('Start: ');
  const order = order_detail.slice(0, Math.max(0, start - 2)); // without the comma before the date
  // The detail may leave out what the order's own name says, and speak of another level: "Family has declined DNR".
  const named = levels.filter(({ name }) => name.test(order_as));
  const isLeftOut = named.length > 0 && !named.some(({ detail }) => detail.test(order));
  if (start < 3 || isLeftOut) return [order_as, order_detail];
  return [order, order_detail.slice(start)];
}

export function codeStatusOf(orders: readonly CodeStatusOrder[]): CodeStatus | undefined {
  const [first] = orders;
  if (!first) return undefined;
  const [order, details] = parseDetails(first);
  const isDnar = orders.every(({ dnar }) => dnar === 1);
  if (orders.length === 1) return { order: order.toUpperCase(), details, isDnar };
  const agree = orders.every(other => parseDetails(other)[0] === order);
  return { order: 'Mulitple orders!', details: agree ? order : 'See chart...', isDnar };
}
