import type { Resource } from './Resources';

/**
 * What a request stores at the hospital, in its user's words: by these they read after a lock what is left of it. Empty
 * where nobody would miss it. Whatever is sent as a write has to stand here.
 */
export const storedThings = {
  '/add_pt/add': 'Addition to a list',
  '/conversation/create': 'Message',
  '/conversation/participant/delete': 'Removal from a conversation',
  '/conversation/user/update': 'Settings of a conversation',
  '/inbox/settings/update': 'Settings',
  '/message/action/create': '',
  '/message/create': 'Message',
  '/message_center/document/update': 'Signature or rejection of a document',
  '/message_center/message/reply': 'Reply to a message',
  '/message_center/message/status/update': '',
  '/message_center/order/cosign': 'Co-signing of an order',
  '/message_center/order/refuse': 'Rejection of an order',
  '/message_center/reminder/create': 'Reminder',
  '/message_center/result/status/update': '',
  '/message_center/results_fyi/endorse': 'Endorsement of a result',
  '/message_center/results_fyi/review': 'Review of a result',
  '/message_center/status/update': '',
  '/notify/subscription/mute': 'Mute of a subscription',
  '/pt_data/diagnosis/add': 'Diagnosis',
  '/pt_data/disch_plan/update': 'Discharge plan',
  '/pt_data/input/update': 'Chart',
  '/pt_data/med_list/update': 'Chart',
  '/pt_data/order/add': 'Order',
  '/pt_data/prob_list/update': 'Chart',
  '/pt_data/problem/add': 'Problem',
  '/pt_data/result/endorse': 'Endorsement of a result',
  '/pt_data/task_list/update': 'Task',
  '/pt_list/pt/remove': 'Removal from a list',
  '/pt_list/pt/update_provider': 'Sign-out',
  '/pt_list/text_page/send': 'Page',
  '/reminder/critical/acknowledge': 'Acknowledgement of a critical result',
  '/reminder/critical/reject': 'Rejection of a critical result',
  '/reminder/forward': 'Forwarding of a critical result',
  '/reminder/seen': '',
  '/reminder/update': 'Status of an alert',
  '/subscription/create': 'Subscription',
  '/subscriptions/delete': 'Subscription',
  '/subscriptions/update': 'Subscription',
  '/subscriptions/user/mute/delete': 'Mute of a subscription',
  '/team/prsnl/add': 'Membership of a team',
  '/team/role/default_provider/update': "Sign-out of a team's new patients",
  '/text_pages/log/add': '',
  '/user/mfa/activate': '',
  '/user/nav_filter/update': 'Choice of teams',
  '/user/prefs/update': 'Settings',
} as const satisfies Partial<Record<Resource, string>>;

export type StoringResource = keyof typeof storedThings;

/** No screen shows that they are stored: who was locked out meanwhile would do them again. */
export const shownNowhere: ReadonlySet<string> = new Set([
  'Diagnosis',
  'Forwarding of a critical result',
  'Order',
  'Page',
  'Problem',
  'Reply to a message',
]);
