import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import { screenClass } from '../start';

/** Where the site has alerts: a result held down offers one on its kind, which its `data-event-cd` tells. */
export function offerSubscription(
  app: DAXELMobile,
  view: HTMLElement,
  { person_id, encntr_id }: { person_id: number; encntr_id: number },
): void {
  if (!isOn(app.config.const_mobile_notify_sub_enabled)) return;
  app.daxelMobileUtilities._addTapholdEvent(view, '[data-event-cd]', ({ event }) => {
    const triggers = [{ parent_entity_id: Number(event.dataset.eventCd) }];
    const SubscriptionPopup = screenClass('DMSubscriptionPopup');
    const popup = new SubscriptionPopup(app, {
      data_element: {
        person_id,
        encntr_id,
        subscription: { triggers },
        fnCallback: null,
        is_from_taphold: true,
      },
    });
    app.showPopup(popup.render(), true);
  });
}
