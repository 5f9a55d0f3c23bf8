import type { CodeStatusOrder } from '../records/demographics';

/** What to do if the patient's heart stops, in a few words. */
export interface CodeStatus {
  order: string;
  details: string;
  /** Do not attempt resuscitation: only when all orders say so. */
  isDnar: boolean;
}

const noResuscitation =
  /dna?(?:cp)?r|do[ -]not[ -](?:attempt|resus)|no[ -](?:code|cpr|resus)|not for (?:cpr|resus)|natural death/i;
const levels = [
  /full|^attempt/i,
  noResuscitation,
  /dni|do[ -]not|comfort|limited|partial/i,
  /^dnr$|limited|partial/i, // says more than "Limited Code", and nothing of intubation or comfort
];
/** Nothing but a level, which may be another one than in the order's name: a "DNR Status" may be "Full Code". */
const levelAlone =
  /^(?=.*(?:full|attempt|dnar))(?:full|code|dn[air]+|do not|attempt|resus(?:citat(?:e|ion))?|intubate|cpr|status|[ .,/()-])+$/i;
/** A "DNR Status" only asks for the level: "Full Code, confirmed with family" answers it. */
const fullFirst = /^(?:full|attempt) (?:code|cpr|resus)/i;

/** The order in words, and what else is known of it. */
function parseDetails({ order_as, order_detail, dnar }: CodeStatusOrder): [order: string, details: string] {
  const start = order_detail.indexOf('Start: ');
  const order = order_detail.slice(0, Math.max(0, start - 2)); // without the comma before the date
  // The detail may leave out what the order's own name says, or only speak of another level: "Family has declined DNR".
  const named = levels.filter(level => level.test(order_as));
  // Who is "DNR/DNI" stays so where the detail is "Do not intubate".
  const own = named[0] === noResuscitation ? [noResuscitation] : named;
  const other = /\bstatus$/i.test(order_as) ? [levelAlone, fullFirst] : [levelAlone];
  const words = dnar === 1 ? [noResuscitation] : [...own, ...other];
  const isLeftOut = named.length > 0 && order !== order_as && !words.some(level => level.test(order));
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
