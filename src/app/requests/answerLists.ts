import type { ReplyOf, Resource } from './Resources';

/** Members that are always there and a list. */
type ListIn<R extends Resource> = {
  [K in keyof ReplyOf<R>]-?: [ReplyOf<R>[K]] extends [never]
    ? never
    : ReplyOf<R>[K] extends readonly unknown[]
      ? K
      : never;
}[keyof ReplyOf<R>];

/**
 * The list, or the lists, that are asked for. An answer without it has failed: it must not pass for "no patients", "no tasks".
 * null: the answer is of use without it.
 */
export const answerLists: {
  [R in Resource as [ListIn<R>] extends [never] ? never : R]: ListIn<R> | readonly ListIn<R>[] | null;
} = {
  '/conversation/create': null,
  '/conversation/read': 'message_list',
  '/data_page/config/get': null,
  '/facility/get_nurse_units': 'unit_list',
  '/facility/list/get': 'facility_list',
  '/get_med_services': 'med_service_list',
  '/inbox/count/get': null,
  '/message/create': null,
  '/inbox/read': ['conversations', 'reminders'],
  '/message_center/action/get': null,
  '/message_center/document/update': null,
  '/message_center/folder/get': 'list',
  '/message_center/order/cosign': null,
  '/message_center/order/refuse': null,
  '/message_center/refuse/reason/get': null,
  '/message_center/results_fyi/endorse': null,
  '/message_center/status/update': null,
  '/patient/search': null,
  '/patient/team_assignments/get': 'assignments',
  '/provider/search': 'providers',
  '/pt_data/allergy_list/get': 'list',
  '/pt_data/clinical_event/get': 'events',
  '/pt_data/demographics/get': null,
  '/pt_data/disch_plan/get': 'service',
  '/pt_data/document/get': null,
  '/pt_data/input/get': 'elements',
  '/pt_data/intake_output/get': ['data', 'cat'],
  '/pt_data/med_list/get': 'list',
  '/pt_data/orders/get': 'orders',
  '/pt_data/prob_list/get': 'element',
  '/pt_data/procedures/get': 'list',
  '/pt_data/task_list/get': 'tasks',
  '/pt_data/tubes_lines_drains/get': 'list',
  '/pt_list/get': 'patients',
  '/pt_list/pt/check_exists': 'patient_list',
  '/pt_list/sign_out/providers/get': 'provider_list',
  '/reminder/history/get': 'history',
  '/service/list/get': 'service_list',
  '/sub_team/list/get': 'sub_team_list',
  '/team/coverage/get': 'teams',
  '/team/list/get': 'team_list',
  '/team_service/summary/get': 'facilities',
  '/code_value/search': 'search_results',
  '/subscription/history/get': 'reminders',
  '/subscription/options/get': 'result_qual',
  '/subscriptions/read': 'subscriptions',
};

/** Of their lists, each of which may be missing, one has to be there. */
export const withSomeList: ReadonlySet<string> = new Set<Resource>(['/pt_data/quick_view/get']);

/** Without anything in it, the answer would pass for a site without settings, a user without preferences. */
export const neverEmpty: ReadonlySet<string> = new Set<Resource>(['/config/get', '/user/prefs/get']);
