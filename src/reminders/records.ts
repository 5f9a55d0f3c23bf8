import {
  idOf,
  listOf,
  numberOf,
  optionalText,
  recordOf,
  recordReader,
  recordsOf,
  textOf,
  wordOf,
} from '../app/requests/reading';
import { _convertAsciiToChar } from '../records/storedText';

/** What an alert tells: a result came, an order was placed, a medication given. Dates are as the server writes them. */
export interface ReminderRecord {
  reminder_id: number;
  reminder_dt_tm: string;
  /** "RESULT", "NOTE", "ORDER", "GENERAL_ALERT", "MEDICATION", "DIAGNOSIS_SUGGESTION", "SAFETY_ALERT" or another */
  reminder_type: string;
  /** "CRITICAL_RESULT", "RULE", "ADHOC" or "FOLDER_RESULT" */
  reminder_class: string;
  reminder_title: string;
  reminder_subtitle: string;
  reminder_text: string;
  /** The site's own markup for the row and for the popup, in base64. */
  tpl_inbox_text_1: string;
  tpl_inbox_text_2: string;
  tpl_inbox_detail: string;
  events: ReminderEvent[];
  /** Of a folder's result that has no `events`; else 0. */
  event_id: number;
  orders: ReminderOrder[];
  actions: ReminderAction[];
  regarding: ReminderRegarding;
  subscribe: ReminderSubscription;
  subscribe_id: number;
  /** Absent: read. */
  read_ind: number;
  seen_ind: number;
  dismissed_ind: number;
  followup_tag_ind: number;
  acknowledged_ind: number;
  rejected_ind: number;
  /** The user has forwarded it; `was_forwarded_ind`: somebody has forwarded it to the user. */
  forwarded_ind: number;
  was_forwarded_ind: number;
  escalated_ind: number;
  /** A later alert corrects this one; `is_modified_ind`: this one corrects an earlier. */
  modified_ind: number;
  is_modified_ind: number;
  resent_ind: number;
  is_resend_ind: number;
  /** Only where the record itself can be muted. */
  mute_ind?: number;
  person_name: string;
  notification_id: number | '';
  notifications: { notification_id: number }[];
}

export interface ReminderEvent {
  event_id: number;
  desc: string;
  value: string;
  units: string;
  performed_dt_tm: string;
  performed_by: string;
  /** 0 new, 1 low, 2 normal, 3 high, 4 critical, 5 positive, 6 abnormal */
  status_ind: number;
}

export interface ReminderOrder {
  order_name: string;
  ordered_by: string;
  ordered_dt_tm: string;
}

/** What the alert proposes to add to the patient's record. */
export interface ReminderAction {
  reminder_action_id: number;
  display_type: string;
  display_text: string;
  action_type: string;
  /** Pairs: what is told, and its value. */
  action_detail_1: string;
  action_detail_2: string;
  action_detail_3: string;
  action_detail_4: string;
  action_detail_5: string;
}

export interface ReminderRegarding {
  display_name: string;
  /** 0 when it is about no patient. */
  person_id: number;
  encntr_id: number;
  /** The encounter; 0 when `encntr_id` names it. */
  parent_entity_id: number;
  encntr_class: string;
  encntr_type: string;
  admit_dt_tm: string;
  /** Empty until the patient is discharged; undefined where nobody says so. */
  disch_dt_tm: string | undefined;
  last_name: string;
  first_name: string;
  gender: string;
  age: string;
  room: string;
  unit: string;
}

/** The subscription that has raised the alert. It goes back to the server with all that it came with. */
export interface ReminderSubscription {
  subscribe_id: number;
  /** "ORG", "AD_HOC", "NEW_PATIENT" or another */
  type: string;
  description: string;
  encntr_id: number;
  mute_ind: number;
  mute_dt_tm: string;
  subscribe_enabled_list: SubscriptionScope[];
  /** 1: the alert opens as the site's own page. */
  rcs_ind: number;
  rcs_source_type: string;
  rcs_ccl_subroutine: string;
  qual_activity: string;
  parent_entity_desc: string;
  sub_parent_entity_name: string;
  [carried: string]: unknown;
}

interface SubscriptionScope {
  mute_ind: number;
  mute_dt_tm: string;
  [carried: string]: unknown;
}

export function readSubscription(value: unknown): ReminderSubscription {
  const record = recordOf(value);
  return {
    ...record,
    ...readKnown(record),
    subscribe_enabled_list: recordsOf(record.subscribe_enabled_list).map(scope => ({
      ...scope,
      mute_ind: numberOf(scope.mute_ind),
      mute_dt_tm: textOf(scope.mute_dt_tm),
    })),
  };
}

const readKnown = recordReader({
  subscribe_id: numberOf,
  type: textOf,
  description: textOf,
  encntr_id: numberOf,
  mute_ind: numberOf,
  mute_dt_tm: textOf,
  rcs_ind: numberOf,
  rcs_source_type: textOf,
  rcs_ccl_subroutine: textOf,
  qual_activity: textOf,
  parent_entity_desc: textOf,
  sub_parent_entity_name: textOf,
});

export const readReminder = recordReader<ReminderRecord>({
  reminder_id: numberOf,
  reminder_dt_tm: textOf,
  reminder_type: wordOf,
  reminder_class: wordOf,
  reminder_title: shownTextOf,
  reminder_subtitle: shownTextOf,
  reminder_text: shownTextOf,
  tpl_inbox_text_1: textOf,
  tpl_inbox_text_2: textOf,
  tpl_inbox_detail: textOf,
  events: listOf(
    recordReader<ReminderEvent>({
      event_id: numberOf,
      desc: shownTextOf,
      value: value => shownTextOf(value).trim(), // a line break at its end would part it from its units
      units: shownTextOf,
      performed_dt_tm: textOf,
      performed_by: textOf,
      status_ind: numberOf,
    }),
  ),
  event_id: numberOf,
  orders: listOf(
    recordReader<ReminderOrder>({ order_name: shownTextOf, ordered_by: textOf, ordered_dt_tm: textOf }),
  ),
  actions: listOf(
    recordReader<ReminderAction>({
      reminder_action_id: numberOf,
      display_type: textOf,
      display_text: shownTextOf,
      action_type: textOf,
      action_detail_1: textOf,
      action_detail_2: textOf,
      action_detail_3: textOf,
      action_detail_4: textOf,
      action_detail_5: textOf,
    }),
  ),
  regarding: recordReader<ReminderRegarding>({
    display_name: textOf,
    person_id: numberOf,
    encntr_id: numberOf,
    parent_entity_id: numberOf,
    encntr_class: textOf,
    encntr_type: textOf,
    admit_dt_tm: textOf,
    disch_dt_tm: optionalText,
    last_name: textOf,
    first_name: textOf,
    gender: textOf,
    age: textOf,
    room: textOf,
    unit: textOf,
  }),
  subscribe: readSubscription,
  subscribe_id: numberOf,
  read_ind: value => flagOf(value ?? 1),
  seen_ind: flagOf,
  dismissed_ind: flagOf,
  followup_tag_ind: flagOf,
  acknowledged_ind: flagOf,
  rejected_ind: flagOf,
  forwarded_ind: flagOf,
  was_forwarded_ind: flagOf,
  escalated_ind: flagOf,
  modified_ind: flagOf,
  is_modified_ind: flagOf,
  resent_ind: flagOf,
  is_resend_ind: flagOf,
  mute_ind: value => (value === undefined ? undefined : flagOf(value)),
  person_name: textOf,
  notification_id: idOf,
  notifications: listOf(recordReader<{ notification_id: number }>({ notification_id: numberOf })),
});

/** "10&#94;9/L" is how "10^9/L" comes through the proxy. */
function shownTextOf(value: unknown): string {
  return _convertAsciiToChar(textOf(value));
}

function flagOf(value: unknown): number {
  return Number(numberOf(value) === 1);
}

/** The encounter that an alert is about; 0 when it is about none. */
export function encounterOf({ parent_entity_id, encntr_id }: ReminderRegarding): number {
  return parent_entity_id || encntr_id;
}

export function subscriptionOf({ subscribe_id, subscribe }: ReminderRecord): number {
  return subscribe_id || subscribe.subscribe_id;
}

export function isMuted({ type, mute_ind, subscribe_enabled_list }: ReminderSubscription): boolean {
  if (type === 'ORG') return subscribe_enabled_list.some(scope => scope.mute_ind === 1);
  return type === 'AD_HOC' && mute_ind === 1;
}

/** A copy that is muted, or no longer. What belongs to no subscription of these kinds stays as it is. */
export function withMute<S extends ReminderSubscription>(
  subscription: S,
  change: { mute_ind: 0 } | { mute_ind: 1; mute_dt_tm: string },
): S {
  const { type, subscribe_enabled_list: scopes } = subscription;
  const isOrganisation = type === 'ORG';
  return {
    ...subscription,
    ...(type === 'AD_HOC' && change),
    subscribe_enabled_list: scopes.map(scope => ({ ...scope, ...(isOrganisation && change) })),
  };
}
