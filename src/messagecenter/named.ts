import type { DAXELMobile } from '../app/DAXELMobile';
import type { Verdict } from '../app/requests/store';

/** Whose it is and what: no question and no outcome leaves that out. */
export interface Named {
  patient_name: string;
  subject: string;
  encounter_id?: number;
  /** Where it waits; without it, in the folder of its kind. */
  folder?: string;
  /** An order may wait twice, such as once to be discontinued. */
  order_notification_id?: number;
}

/** What has become of an item. */
export interface Outcome<T> extends Verdict {
  item: T;
  name: string;
}

export function labelOf({ patient_name, subject }: Named): string {
  return [patient_name, subject].filter(Boolean).join(': ');
}

/** What is refused may have been dealt with by somebody else: the list is out of date. */
export function refreshAfter({ mediator }: DAXELMobile, outcomes: readonly Verdict[]): void {
  if (outcomes.some(({ outcome }) => outcome === 'refused')) mediator.broadcast('RefreshInboxList');
}
