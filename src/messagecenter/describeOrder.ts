import { plainText } from './noteText';
import type { MessageCenterItem } from './records';

type Described = Pick<MessageCenterItem, 'subject' | 'order_detail' | 'order_id'>;

/** "Potassium chloride, 20 mEq oral, twice a day": nobody signs a dose unseen. */
export function describeOrder({ subject, order_detail, order_id }: Described): string {
  return [subject, plainText(order_detail.detail_display)].filter(Boolean).join(', ') || `Order ${order_id}`;
}
