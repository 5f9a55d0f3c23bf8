import type { DAXELMobile } from '../app/DAXELMobile';
import type { AlertCriteriaFilter } from '../app/DaxelMobileUtilities';
import { ask } from '../app/requests/ask';
import type { RequestOf } from '../app/requests/Resources';
import {
  type NotifySubscription,
  readSubscriptionOptions,
  type SentFilter,
  sentFilters,
} from './subscriptionResources';

/** A new one, for what happens to one patient until the discharge. */
export function newSubscription({ userId }: DAXELMobile) {
  return {
    sub_parent_entity_name: 'PRSNL_ID',
    sub_parent_entity_id: userId ?? 0,
    qual_scope: 'ENCOUNTER',
    qual_severity: 'ALL',
    active_ind: 1,
    expire_type: 'DISCHARGE',
    expire_dt_tm: '',
  } as const;
}

/** What the hospital holds now of the user's own for a patient and an event, when nobody knows whether a change was stored. */
export async function ownSubscription(
  app: DAXELMobile,
  watched: RequestOf<'/subscription/options/get'>,
): Promise<NotifySubscription> {
  const reply = await ask(app, '/subscription/options/get', watched, { timeout: 10_000 });
  return readSubscriptionOptions(reply).subscription;
}

/** Whether it tells the user, and by just these criteria. */
export function isActiveWith(own: NotifySubscription, filters: readonly SentFilter[]): boolean {
  return own.active_ind === 1 && criteriaKey(own.filters) === criteriaKey(filters);
}

/** The same for the same criteria: the hospital may list them in another order than before. */
export function criteriaKey(filters: readonly AlertCriteriaFilter[]): string {
  return sentFilters(filters)
    .map(({ type, value }) => `${type} ${value}`)
    .sort()
    .join();
}
