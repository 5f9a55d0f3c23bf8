// Alerts that the simulated hospital's clinicians have asked for, and the rules of the site.
import dayjs from 'dayjs';
import type {
  NotifySubscription,
  ResultQualifier,
  SentFilter,
  SubscriptionTrigger,
} from '../../src/alerts/subscriptionResources';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { ownLabel } from './quickview';
import { Refusal } from './refusals';
import { eventCode, kinds } from './results';

const writtenForm = 'MM-DD-YYYY HH:mm:ss';

const blank: NotifySubscription = {
  subscribe_id: 0,
  parent_entity_name: 'EVENT_CD',
  parent_entity_id: 0,
  parent_entity_desc: '',
  sub_parent_entity_name: 'PRSNL_ID',
  sub_parent_entity_id: 0,
  person_id: 0,
  encntr_id: 0,
  patient_name: '',
  patient_birth_dt_tm: '',
  patient_gender: '',
  description: '',
  qual_activity: 'ANY_RESULT',
  qual_scope: 'ENCOUNTER',
  qual_severity: 'ALL',
  active_ind: 1,
  expire_type: 'DISCHARGE',
  expire_dt_tm: '',
  added_dt_tm: '',
  updt_dt_tm: '',
  filters: [],
  triggers: [],
};

const codeOf = (event: string) => {
  const kind = kinds.find(it => it.event === event);
  return kind ? eventCode(kind) : 0;
};
const labelOf = (code: number) =>
  kinds.find(kind => eventCode(kind) === code)?.label ?? ownLabel(code) ?? '*';

const trigger = (event: string): SubscriptionTrigger => {
  const code = codeOf(event);
  return { parent_entity_name: 'EVENT_CD', parent_entity_id: code, parent_entity_desc: labelOf(code) };
};

const value = (type: string, number = 1): SentFilter => ({ class: 'RESULT_VAL', type, value: number });

function seedRules(): NotifySubscription[] {
  const rule = (subscribe_id: number, description: string, more: Partial<NotifySubscription>) => ({
    ...blank,
    subscribe_id,
    description,
    sub_parent_entity_name: 'TEMPLATE',
    ...more,
  });
  return [
    rule(91, 'Critical chemistry', {
      qual_activity: 'CRITICAL_RESULT',
      triggers: [trigger('CHEM_K'), trigger('CHEM_NA')],
      filters: [value('CRITICAL')],
    }),
    rule(92, 'New patient on my teams', { qual_activity: 'NEW_PATIENT' }),
    rule(93, 'Falling hemoglobin', { triggers: [trigger('CBC_HB')], filters: [value('LESS_THAN', 8)] }),
    rule(94, 'Switched off', { active_ind: 0 }),
  ];
}

export function seedSubscriptions(): { subscriptions: NotifySubscription[]; lastSubscribeId: number } {
  const own = (subscribe_id: number, event: string, more: Partial<NotifySubscription>) => ({
    ...blank,
    ...trigger(event),
    subscribe_id,
    sub_parent_entity_id: 1001,
    person_id: 5101,
    encntr_id: 6101,
    added_dt_tm: dayjs().subtract(1, 'day').format(writtenForm),
    updt_dt_tm: dayjs().subtract(1, 'day').format(writtenForm),
    triggers: [trigger(event)],
    ...more,
  });
  return {
    subscriptions: [
      ...seedRules(),
      own(101, 'CHEM_K', { filters: [value('CRITICAL'), value('GREATER_THAN', 5.5)] }),
      own(102, 'CBC_HB', { active_ind: 0, filters: [value('LESS_THAN', 8)] }),
    ],
    lastSubscribeId: 200,
  };
}

/** As the hospital tells of it: the patient's name, sex and birth come from the patient. */
function withPatient({ data }: Hospital, subscription: NotifySubscription): NotifySubscription {
  const row = data.rows.find(({ encntr_id }) => encntr_id === subscription.encntr_id);
  return {
    ...subscription,
    patient_name: row?.patient_name ?? '',
    patient_gender: row?.gender ?? '',
    patient_birth_dt_tm: row ? dayjs(row.birth_date).format('DD-MMM-YYYY').toUpperCase() : '',
  };
}

function qualifiersOf(code: number): ResultQualifier[] {
  const kind = kinds.find(it => eventCode(it) === code);
  const [low = 0, high = 0] = kind?.range ?? [];
  const offer = (type: string, indicator: number, more: Partial<ResultQualifier> = {}): ResultQualifier => ({
    type,
    reference_value_ind: indicator,
    reference_value_low: low,
    reference_value_high: high,
    reference_units: kind?.units ?? '',
    reference_value_freetext: '',
    default_value: null,
    ...more,
  });
  const all = offer('ALL', 0);
  if (!kind?.range) return [all];
  return [
    offer('CRITICAL', 3, {
      reference_value_low: Math.round(low * 7) / 10,
      reference_value_high: Math.round(high * 13) / 10,
    }),
    offer('ABNORMAL', 0, { reference_value_freetext: `outside ${low}-${high}` }),
    offer('HIGH', 2),
    offer('LOW', 1),
    ...(kind.event === 'CHEM_MG' ? [] : [offer('GREATER_THAN', 0, { default_value: high })]),
    offer('LESS_THAN', 0, { default_value: low }),
    all,
  ];
}

const isOwn = (subscription: NotifySubscription, user: number) =>
  subscription.sub_parent_entity_name === 'PRSNL_ID' && subscription.sub_parent_entity_id === user;

export const subscriptionHandlers = {
  '/subscriptions/read': (request, hospital) => {
    const { subscriptions } = hospital.data;
    if (request.subscription_type === 'TEMPLATE')
      return { subscriptions: subscriptions.filter(it => it.sub_parent_entity_name === 'TEMPLATE') };
    const own = subscriptions.filter(
      it => isOwn(it, request.user_id) && (request.encntr_id === 0 || request.encntr_id === it.encntr_id),
    );
    return { subscriptions: own.map(it => withPatient(hospital, it)) };
  },

  '/subscriptions/templates/user/read': () => ({
    active_sub_tpl: [{ subscribe_id: 91, updt_dt_tm: dayjs().subtract(9, 'day').format(writtenForm) }],
  }),

  '/subscription/create': ({ user_id, triggers, ...request }, { data }) => {
    const [first] = triggers ?? [];
    const code = first?.parent_entity_id ?? request.parent_entity_id;
    const now = dayjs().format(writtenForm);
    data.subscriptions.push({
      ...blank,
      ...request,
      subscribe_id: ++data.lastSubscribeId,
      sub_parent_entity_id: user_id,
      parent_entity_id: code,
      parent_entity_desc: labelOf(code),
      added_dt_tm: now,
      updt_dt_tm: now,
      triggers: [
        { parent_entity_name: 'EVENT_CD', parent_entity_id: code, parent_entity_desc: labelOf(code) },
      ],
    });
    return {};
  },

  '/subscriptions/update': ({ subscriptions, user_id }, { data }) => {
    for (const { subscribe_id, active_ind, filters } of subscriptions) {
      const known = data.subscriptions.find(it => it.subscribe_id === subscribe_id && isOwn(it, user_id));
      if (!known) throw new Refusal(`There is no subscription ${subscribe_id}`);
      known.updt_dt_tm = dayjs().format(writtenForm);
      known.filters = filters;
      known.active_ind = active_ind ?? known.active_ind;
    }
    return {};
  },

  '/subscriptions/delete': ({ subscriptions, user_id }, { data }) => {
    for (const { subscribe_id } of subscriptions) {
      const place = data.subscriptions.findIndex(
        it => it.subscribe_id === subscribe_id && isOwn(it, user_id),
      );
      if (place < 0) throw new Refusal(`There is no subscription ${subscribe_id}`);
      data.subscriptions.splice(place, 1);
    }
    return {};
  },

  '/subscription/options/get': ({ user_id, encntr_id, event_cd = 0 }, { data }) => {
    const own = data.subscriptions.filter(
      it => isOwn(it, user_id) && it.encntr_id === encntr_id && it.triggers[0]?.parent_entity_id === event_cd,
    );
    return {
      display: labelOf(event_cd),
      result_qual: qualifiersOf(event_cd),
      subscription: own.find(({ active_ind }) => active_ind) ?? own[0] ?? { ...blank, active_ind: 0 },
    };
  },

  '/subscription/history/get': ({ subscribe_id }, hospital) => {
    const subscription = hospital.data.subscriptions.find(it => it.subscribe_id === subscribe_id);
    if (subscribe_id !== 101 || !subscription) return { reminders: [] };
    const { parent_entity_desc, patient_name } = withPatient(hospital, subscription);
    const at = dayjs().subtract(3, 'hour').format('MM/DD/YYYY HH:mm');
    return {
      reminders: [
        {
          reminder_dt_tm: at,
          reminder_label: 'Critical result',
          events: [{ value: '6.1', units: 'mmol/L' }],
          subscribe: { parent_entity_desc, patient_name },
        },
      ],
    };
  },

  '/code_value/search': ({ search_terms }) => ({
    search_results: kinds
      .filter(({ label }) => label.toLowerCase().includes((search_terms?.[0]?.keyword ?? '').toLowerCase()))
      .map(kind => ({
        code_set: 72,
        code_set_display: 'Event',
        code_value: eventCode(kind),
        code_display: kind.label,
        code_meaning: kind.event,
        code_descr: kind.label,
      })),
  }),
} satisfies Partial<Handlers>;
