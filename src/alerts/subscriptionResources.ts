import type { AlertCriteriaFilter } from '../app/DaxelMobileUtilities';
import type { Notice } from '../app/MediatorEvents';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { OfUser } from '../app/session/sessionResources';

/** An event that is watched: `parent_entity_id` is its code, 0 for all of them. */
export interface SubscriptionTrigger {
  parent_entity_name: string;
  parent_entity_id: number;
  parent_entity_desc: string;
}

/** A user's own wish to be told, or a rule that the site has built for everybody ("TEMPLATE"). */
export interface NotifySubscription {
  /** 0: the user has none. */
  subscribe_id: number;
  parent_entity_name: string;
  parent_entity_id: number;
  parent_entity_desc: string;
  sub_parent_entity_name: string;
  sub_parent_entity_id: number;
  person_id: number;
  encntr_id: number;
  patient_name: string;
  /** "02-JAN-1980" */
  patient_birth_dt_tm: string;
  patient_gender: string;
  /** A rule's name. */
  description: string;
  qual_activity: string;
  qual_scope: string;
  qual_severity: string;
  active_ind: number;
  expire_type: string;
  expire_dt_tm: string;
  added_dt_tm: string;
  /** "03-19-2021 10:22:33" */
  updt_dt_tm: string;
  filters: AlertCriteriaFilter[];
  triggers: SubscriptionTrigger[];
}

/** A criterion that an event offers. */
export interface ResultQualifier {
  type: string;
  /** 1 a low reference value, 2 a high one, 3 both, else a free text */
  reference_value_ind: number;
  reference_value_low: number;
  reference_value_high: number;
  reference_units: string;
  reference_value_freetext: string;
  default_value: number | null;
}

export interface SubscriptionOptions {
  display: string;
  result_qual: ResultQualifier[];
  /** The user's own for this patient and event. */
  subscription: NotifySubscription;
}

/** A rule that the user holds active. */
interface UserTemplateActivation {
  subscribe_id: number;
  updt_dt_tm: string;
}

export interface PastReminder {
  reminder_dt_tm: string;
  reminder_label: string;
  events?: { value: string; units: string }[];
  subscribe?: { parent_entity_desc: string; patient_name: string };
}

export interface CodeValueResult {
  code_set: number;
  code_set_display: string;
  code_value: number;
  code_display: string;
  code_meaning: string;
  code_descr: string;
}

/** What a filter looks like on its way: the value is a number. */
export type SentFilter = Required<AlertCriteriaFilter> & { value: number };

type SubscriptionUpdate = Partial<Omit<NotifySubscription, 'filters' | 'triggers'>> & {
  subscribe_id: number;
  filters: SentFilter[];
};

interface ByPatient extends OfUser {
  person_id: number;
  encntr_id: number;
}

type Done = Record<string, never>;

declare module '../app/requests/Resources' {
  interface Resources {
    '/subscriptions/read': {
      request:
        | (ByPatient & {
            subscription_type: '';
            service_list: { service_cd: number }[];
            team_list: { team_id: number }[];
          })
        | (OfUser & { subscription_type: 'TEMPLATE' });
      reply: { subscriptions: NotifySubscription[] };
    };
    '/subscriptions/templates/user/read': {
      request: OfUser;
      reply: { active_sub_tpl?: UserTemplateActivation[] };
    };
    '/subscription/create': {
      request: ByPatient & {
        parent_entity_name: 'EVENT_CD' | 'ORDER_ID';
        parent_entity_id: number;
        sub_parent_entity_name: 'PRSNL_ID';
        sub_parent_entity_id: number;
        qual_activity: 'ANY_RESULT' | 'MED_RESULTED';
        qual_scope: 'ENCOUNTER';
        qual_severity: 'ALL';
        active_ind: 1;
        expire_type: 'DISCHARGE';
        expire_dt_tm: '';
        meaning?: '';
        description?: '';
        filters: SentFilter[];
        triggers?: Omit<SubscriptionTrigger, 'parent_entity_desc'>[];
      };
      reply: Done;
    };
    '/subscriptions/update': { request: OfUser & { subscriptions: SubscriptionUpdate[] }; reply: Done };
    '/subscriptions/delete': {
      request: OfUser & { subscriptions: { subscribe_id: number }[] };
      reply: Done;
    };
    '/subscription/options/get': {
      request: ByPatient & { event_cd?: number; order_id?: number };
      reply: SubscriptionOptions;
    };
    '/subscription/history/get': {
      request: OfUser & { subscribe_id: number; filter_user_ind: 1 };
      reply: { reminders: PastReminder[] };
    };
    '/code_value/search': {
      request: OfUser & {
        search_terms?: { keyword: string }[];
        code_sets: { code_set: 72 }[];
        smart_search_ind: true;
      };
      reply: { search_results: CodeValueResult[] };
    };
  }
}

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** A subscription has been added, changed or deleted outside the lists that show them. */
    SubscriptionsChanged: Notice;
  }
}

const readFilters = listOf(recordReader<SentFilter>({ class: textOf, type: textOf, value: numberOf }));
const readTriggers = listOf(
  recordReader<SubscriptionTrigger>({
    parent_entity_name: textOf,
    parent_entity_id: numberOf,
    parent_entity_desc: textOf,
  }),
);

export const readNotifySubscription = recordReader<NotifySubscription>({
  subscribe_id: numberOf,
  parent_entity_name: textOf,
  parent_entity_id: numberOf,
  parent_entity_desc: textOf,
  sub_parent_entity_name: textOf,
  sub_parent_entity_id: numberOf,
  person_id: numberOf,
  encntr_id: numberOf,
  patient_name: textOf,
  patient_birth_dt_tm: textOf,
  patient_gender: textOf,
  description: textOf,
  qual_activity: textOf,
  qual_scope: textOf,
  qual_severity: textOf,
  active_ind: numberOf,
  expire_type: textOf,
  expire_dt_tm: textOf,
  added_dt_tm: textOf,
  updt_dt_tm: textOf,
  filters: readFilters,
  triggers: readTriggers,
});

export const readSubscriptionOptions = recordReader<SubscriptionOptions>({
  display: textOf,
  result_qual: listOf(
    recordReader<ResultQualifier>({
      type: textOf,
      reference_value_ind: numberOf,
      reference_value_low: numberOf,
      reference_value_high: numberOf,
      reference_units: textOf,
      reference_value_freetext: textOf,
      default_value: value => (textOf(value) === '' ? null : numberOf(value)),
    }),
  ),
  subscription: readNotifySubscription,
});

export function sentFilters(filters: readonly AlertCriteriaFilter[]): SentFilter[] {
  return filters.map(({ class: kind = '', type, value }) => ({
    class: kind,
    type,
    value: Number(value ?? 0),
  }));
}
