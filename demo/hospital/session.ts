import type {
  AuthorizeResult,
  SiteConfig,
  TeamAssignment,
  UserPrefs,
  UserRecord,
} from '../../src/app/session/sessionResources';
import type { MessagingVendor } from '../../src/inboxitems/preferredVendor';
import { pagingConfig } from './contacts';
import type { Hospital } from './Hospital';
import type { Handlers, ServerHandlers } from './handlers';
import { isCurrentCode } from './oneTimeCode';
import { portrait } from './portrait';
import { HttpError, Refusal, refusedAuthorisations } from './refusals';

export interface User {
  userId: number;
  username: string;
  password: string;
  prefs: UserPrefs;
  /** Base32 */
  multiFactorSecret: string;
}

export interface Encounter {
  person_id: number;
  encntr_id: number;
  full_name: string;
  assignments: TeamAssignment[];
}

function user(userId: number, username: string, fullName: string, position: string): User {
  return {
    userId,
    username,
    password: 'demo',
    multiFactorSecret: 'JBSWY3DPEHPK3PXP',
    prefs: {
      person_id: userId,
      full_name: fullName,
      domain: 'sim',
      user_position_cd: 441,
      user_position: position,
      availability_status: 'AVAILABLE',
      nav_history: [],
      nav_fac_service: [],
      facility_list: [],
      service_list: [],
      team_list: [],
      team_read_only_sec: 1,
      team_prompt_user_to_join: 1,
      mobile_auth_use_biometrics_to_authenticate: 0,
      mobile_auth_use_biometric_backup_to_authenticate: 0,
      mobile_message_center_folders_selected: '',
      mobile_message_center_lookback_days: 0,
      inbox_show_dismissed: 0,
      inbox_show_hours_back: 72,
      inbox_show_role: [],
      inbox_show_regarding: [],
      play_notification_sound_ind: 0,
      play_critical_notification_sound_ind: 1,
      file_name_sound_normal_notification: '',
      file_name_sound_critical_notification: '',
      user_already_set_sound_settings_ind: 0,
      mobile_preffered_messaging_vendor: 0,
      mobile_preffered_messaging_action: '',
    },
  };
}

function vendor(
  vendor_id: number,
  vendor_key: string,
  vendor_name: string,
  available_actions: string,
  def_inbox_vendor_ind = 0,
): MessagingVendor {
  return {
    vendor_id,
    vendor_key,
    vendor_name,
    available_actions,
    def_inbox_vendor_ind,
    mobile_vendor_ind: 1,
  };
}

const config: SiteConfig = {
  const_mobile_app_time_threshold_cerner_auth: 480,
  const_mobile_app_time_threshold_user_auth: 0,
  const_mobile_app_inactivity_time: 15,
  const_allow_user_auth_using_bio: 1,
  const_allow_user_bio_backup_auth: 1,
  const_daxel_application_name: 'DAXEL',
  const_date_format_us_ind: 1,
  const_dwh_api_client_id: 7,
  const_acuity_element_type_id: 311,
  const_disch_plan_element_type_id: 312,
  const_tasks_elmt_type_id: 313,
  const_task_list_show_day_night: 1,
  const_mobile_day_acuity_ind: 1,
  const_mobile_day_dcplan_ind: 1,
  const_mobile_night_acuity_ind: 1,
  const_mobile_night_dcplan_ind: 0,
  const_show_daxel_mobile_admin_reason: 1,
  const_mobile_venue_flexing: 0,
  const_show_previous_ind: 1,
  const_io_start_minutes: 420,
  message_center_ind: 1,
  const_mobile_inbox_show_message_center: 1,
  const_mobile_message_center_folders_available: 'notify,results,documents,messages,orders',
  const_mobile_message_center_folders_default: 'notify,results',
  vendors: [vendor(1, 'VOCERA', 'Vocera', 'message, call', 1), vendor(2, 'VOALTE', 'Voalte', 'call')],
  const_enable_critical_results: 1,
  const_notify_critical_results_active: 1,
  const_notify_send_cr_when_dnd: 1,
  const_mobile_notify_sub_enabled: 1,
  const_global_text_paging_enabled: 1,
  const_pager_show_urgency: 1,
  const_show_prsnl_additional_contact_info_ind: 1,
  const_show_public_team_contacts_ind: 1,
  const_text_page_message_template: 'Re: {{last_name}} - ',
};

const medicine: TeamAssignment = {
  facility_name: 'Main Campus',
  service_cd: 21,
  service_name: 'Medicine',
  team_id: 31,
  team_name: 'Medicine Blue',
  sub_team_id: 31,
  sub_team_name: 'None',
};

export function seedSession() {
  return {
    config: { ...config },
    users: [
      user(1001, 'demo', 'Robin Demo', 'Physician'),
      user(1002, 'nurse', 'Sample Nurse', 'Nurse'),
      user(1003, 'busy', 'Busy House', 'Physician'),
      ...Object.keys(refusedAuthorisations).map((name, i) =>
        user(1901 + i, name, `Refused ${name}`, 'Nurse'),
      ),
    ],
    /** Who has signed in last on a phone, by its registration. */
    phones: new Map<string, number>(),
    /** What the application server knows of users, by id. */
    presence: new Map<number, Partial<UserRecord>>(),
    avatars: new Map([[1001, portrait('Robin Demo')]]),
    encounters: [
      { person_id: 5001, encntr_id: 6001, full_name: 'Alpha, Sample', assignments: [medicine] },
      { person_id: 5002, encntr_id: 6002, full_name: 'Bravo, Sample', assignments: [] },
    ] satisfies Encounter[] as Encounter[],
  };
}

function userId(text: string): number {
  const id = Number(text);
  if (!Number.isInteger(id) || id <= 0) throw new HttpError(404, `No user ${text}`);
  return id;
}

function encounter(hospital: Hospital, id: number): Encounter {
  const found = hospital.data.encounters.find(it => it.encntr_id === id);
  if (!found) throw new Refusal(`No encounter ${id}`);
  return found;
}

function authorise(user: User, hospital: Hospital, code?: string): AuthorizeResult {
  const refused = refusedAuthorisations[user.username];
  if (refused) return refused;
  if (hospital.site.multiFactor) {
    if (code === undefined) return { error_code: 'MFA_REQUIRED' };
    if (!isCurrentCode(user.multiFactorSecret, code)) return { error_code: 'MFA_INVALID' };
  }
  return { error_code: '', ...hospital.openSession(user) };
}

export const sessionHandlers = {
  '/user/get/me': ({ username }, hospital) => {
    const user = hospital.data.users.find(it => it.username === username);
    if (!user) throw new Refusal(`No user ${username}`);
    return { user_id: user.userId };
  },

  '/mobile/authorize': ({ user_id, otp_code }, hospital) =>
    authorise(hospital.user(user_id), hospital, otp_code),

  '/user/mfa/activate': ({ user_id }, hospital) => {
    const user = hospital.user(user_id);
    // Another one at each reset, and the same ones at each start.
    const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
    user.multiFactorSecret = [...user.multiFactorSecret]
      .map(letter => letters.charAt((letters.indexOf(letter) + 7) % letters.length))
      .join('');
    return { secret: user.multiFactorSecret };
  },

  '/config/get': (_request, hospital) => ({
    ...pagingConfig(hospital),
    const_quick_view_url: `${hospital.address}/quickview/`,
    ...hospital.data.config,
  }),

  /** Also asked of colleagues, who may use no phone here. */
  '/user/prefs/get': ({ user_id }, hospital) => {
    const colleague = hospital.data.clinicians.find(({ userId }) => userId === user_id);
    const isUser = hospital.data.users.some(({ userId }) => userId === user_id);
    return {
      ...(colleague && !isUser ? { full_name: colleague.fullName } : hospital.user(user_id).prefs),
      mobile_messaging_enabled_ind: colleague?.messaging === false ? 0 : 1,
    };
  },

  '/user/prefs/update': ({ user_id, ...prefs }, hospital) => {
    Object.assign(hospital.user(user_id).prefs, prefs);
    return { status: 'OK' };
  },

  '/log_event': () => ({}),
  '/log_hipaa': () => ({}),

  '/encounter/info/get': ({ encntr_id }, hospital) => {
    const { person_id, full_name } = encounter(hospital, encntr_id);
    const row = hospital.data.rows.find(it => it.encntr_id === encntr_id);
    return {
      person_id,
      full_name,
      encntr_id,
      mrn: row?.mrn ?? '',
      fin: row?.fin ?? '',
      encntr_type: row?.encntr_type ?? '',
      status: row?.status ?? '',
      facility: row?.facility ?? '',
      nurse_unit: row?.unit ?? '',
      reg_dt_tm: row?.admit_dt_tm ?? '',
      disch_dt_tm: row?.disch_dt_tm ?? '',
      med_service: row?.adt_service ?? '',
    };
  },

  '/patient/team_assignments/get': ({ encntr_id }, hospital) => ({
    assignments: encounter(hospital, encntr_id).assignments,
  }),
} satisfies Partial<Handlers>;

export const sessionServerHandlers = {
  'POST /auth': ({ username, password }, hospital) =>
    authorise(hospital.signIn(username, password), hospital),

  'GET /user/:id': (_request, hospital, { id }) => ({
    user_id: userId(id),
    availability_status: 'AVAILABLE',
    avatar_file: hospital.data.avatars.has(userId(id)) ? `${id}.jpg` : null,
    ...hospital.data.presence.get(userId(id)),
  }),

  'POST /user/:id': (record, hospital, { id }) => {
    const { presence } = hospital.data;
    presence.set(userId(id), { ...presence.get(userId(id)), ...record });
    return {};
  },

  'GET /user/:id/avatar': (_request, hospital, { id }) => {
    const picture = hospital.data.avatars.get(userId(id));
    if (!picture) throw new HttpError(404);
    return picture;
  },

  'POST /user/:id/avatar': ({ image_data }, hospital, { id }) => {
    const picture = new Blob([Buffer.from(image_data, 'base64')], { type: 'image/jpeg' });
    hospital.data.avatars.set(userId(id), picture);
    return {};
  },

  'POST /device': ({ registration_code, user_id }, { data }) => {
    data.phones.set(registration_code, user_id);
    return {};
  },
} satisfies Partial<ServerHandlers>;
