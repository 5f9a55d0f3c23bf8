import { plainText } from './noteText';
import type { MessageCenterItem } from './records';

type Described = Pick<MessageCenterItem, 'subject' | 'order_detail' | 'order_id' | 'task_activity'>;

/** "Potassium chloride, 20 mEq oral, twice a day": nobody signs a dose unseen. */
export function describeOrder(order: Described): string {
  const { order_detail, order_id } = order;
  return (
    [orderTitle(order), plainText(order_detail.detail_display)].filter(Boolean).join(', ') ||
    `Order ${order_id}`
  );
}

/** "Discontinue: Heparin infusion". Without more, it waits to be co-signed as it stands. */
export function orderTitle({ subject, task_activity }: Pick<Described, 'subject' | 'task_activity'>): string {
  return /^(co-?sign)?$/i.test(task_activity) ? subject : `${task_activity}: ${subject}`;
}
