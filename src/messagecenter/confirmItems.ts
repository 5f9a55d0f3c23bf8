import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';
import type { OrderConfirmPopupData } from './DMInboxOrderConfirmPopup';

type Question = Pick<OrderConfirmPopupData, 'title' | 'text' | 'items'> &
  Partial<Pick<OrderConfirmPopupData, 'is_danger' | 'display_reject_section'>>;

/** Asks first. The answer holds the reason of a refusal; there is none when the question was only closed. */
export function confirmItems(
  app: DAXELMobile,
  question: Question,
): Promise<{ reason_cd: number; comment: string } | undefined> {
  return new Promise(resolve => {
    const ConfirmPopup = screenClass('DMInboxOrderConfirmPopup');
    const popup = new ConfirmPopup(app, question);
    app.showPopup(popup.render(), true, '', null, () => {
      const { confirmed_action_selected, selected_reject_reason_item, reject_reason_freetext } = popup._data;
      const reason_cd = selected_reject_reason_item?.reason_cd ?? 0;
      resolve(confirmed_action_selected ? { reason_cd, comment: reject_reason_freetext } : undefined);
    });
  });
}
