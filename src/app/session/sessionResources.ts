// What sign-in, the session and its logs ask of the hospital.

/** What the registration service knows of a site. */
export interface SiteCodeProfile {
  client_id: string;
  current_app_version: string;
  minimum_app_version: string;
  client_daxel_version: string;
  features: AppFeature[];
  web_api_url: string;
  proxy_location: string;
  server: string;
  domain: string;
  report_name: string;
  auth_type?: AuthType;
  /** PEM */
  user_pw_pub_key?: string;
  /** Both empty at a site without a bundle of its own. */
  code_bundler_identifier: string;
  code_download_url: string;
}

export type AuthType = 'LEGACY' | 'TOKEN' | 'PW_ENCRYPT_EXPIRE';

export interface AppFeature {
  feature_name: string;
  active: boolean;
}

/** A setting that is on when it is the number 1 or the text "1". */
export type Flag = 0 | 1 | '0' | '1';

/**
 * The site's settings. All of them may be absent.
 * An area that reads more of them declares them here: `declare module '../app/session/sessionResources'`.
 */
export interface SiteConfig {
  /** Minutes after which the health record's credentials are asked for again. */
  const_mobile_app_time_threshold_cerner_auth?: number;
  /** Minutes during which the app resumes without PIN or biometrics; 0: never. */
  const_mobile_app_time_threshold_user_auth?: number;
  const_mobile_app_inactivity_time?: number;
  const_allow_user_auth_using_bio?: Flag;
  const_allow_user_bio_backup_auth?: Flag;
  const_daxel_application_name?: string;
  /** 0: the day comes first in dates. */
  const_date_format_us_ind?: Flag;
  const_dwh_api_client_id?: number | string;

  const_acuity_element_type_id?: number;
  const_disch_plan_element_type_id?: number;
  const_tasks_elmt_type_id?: number;
  const_task_list_show_day_night?: Flag;
  const_mobile_day_acuity_ind?: Flag;
  const_mobile_day_dcplan_ind?: Flag;
  const_mobile_night_acuity_ind?: Flag;
  const_mobile_night_dcplan_ind?: Flag;
  const_show_daxel_mobile_admin_reason?: Flag;
  const_mobile_venue_flexing?: Flag;

  const_show_previous_ind?: Flag;
  const_diag_warn_not_documented?: Flag;
  const_io_start_minutes?: number;
  const_quick_view_url?: string | null;
  const_images_folder_path?: string;
  const_default_app_folder?: string;

  message_center_ind?: Flag;
  const_mobile_inbox_show_message_center?: Flag;
  /** Ids of folders, joined by commas. */
  const_mobile_message_center_folders_available?: string;
  const_mobile_message_center_folders_default?: string;
  const_mobile_inbox_default_template_row_1?: string;
  const_mobile_inbox_default_template_row_2?: string;
  const_mobile_inbox_documents_template_row_1?: string;
  const_mobile_inbox_documents_template_row_2?: string;
  const_mobile_inbox_messages_template_row_1?: string;
  const_mobile_inbox_messages_template_row_2?: string;
  const_mobile_inbox_notify_template_row_1?: string;
  const_mobile_inbox_notify_template_row_2?: string;
  const_mobile_inbox_orders_template_row_1?: string;
  const_mobile_inbox_orders_template_row_2?: string;
  const_mobile_inbox_results_template_row_1?: string;
  const_mobile_inbox_results_template_row_2?: string;
  const_mobile_inbox_enable_add_reminder_btn_acknowledge_critical_popup?: Flag;

  const_allow_change_sound_normal_notif?: Flag;
  const_allow_change_sound_cr_notif?: Flag;
  const_enable_critical_results?: Flag;
  const_notify_critical_results_active?: Flag;
  /** Whether critical results alert users in Do Not Disturb: 2 always, -1 never, else as they like (1 yes, 0 no, until they say). */
  const_notify_send_cr_when_dnd?: number | string;
  const_mobile_notify_sub_enabled?: Flag;

  const_global_text_paging_enabled?: Flag;
  const_pager_show_urgency?: Flag;
  const_show_prsnl_additional_contact_info_ind?: Flag;
  const_show_public_team_contacts_ind?: Flag;
  const_text_page_message_template?: string;
  const_text_page_server_proxy?: string;
}

export type AvailabilityStatus = 'AVAILABLE' | 'AWAY' | 'BUSY' | 'DO_NOT_DISTURB' | 'OFFLINE';

/** The user's preferences. An area that reads more of them declares them here. */
export interface UserPrefs {
  person_id?: number;
  full_name?: string;
  domain?: string;
  user_position_cd?: number;
  user_position?: string;
  availability_status?: AvailabilityStatus;
  /** Saved choices of teams, the newest first; `nav_filter` is a JSON text. */
  nav_history?: { nav_filter: string }[];
  nav_fac_service?: { facility: string; service: string; service_cd: number }[];
  facility_list?: { code: string; name: string }[];
  service_list?: { code: number; name: string; facility_name: string }[];
  team_list?: { code: number; name: string; service_name: string }[];
  team_read_only_sec?: Flag;
  team_prompt_user_to_join?: Flag;
  mobile_auth_use_biometrics_to_authenticate?: Flag;
  mobile_auth_use_biometric_backup_to_authenticate?: Flag;
  daxel_mobile_messaging_enabled?: Flag;
  /** Whether the app's messages reach the user: also asked of colleagues. */
  mobile_messaging_enabled_ind?: Flag;
  /** The application server's record of the user, added at sign-in. */
  ext?: UserRecord;
}

/** A user as the application server knows them. Times are seconds since 1970. */
export interface UserRecord {
  user_id: number;
  availability_status: AvailabilityStatus;
  avatar_file: string | null;
  last_activity_dt_tm?: number;
  last_connected_dt_tm?: number;
}

export interface AuthorizeResult {
  /** Empty or absent: authorised. */
  error_code?: 'MFA_REQUIRED' | 'MFA_INVALID' | 'MFA_ERROR' | 'AUTH_ERROR' | '';
  error_message?: string;
  access_token?: string;
  session_id?: number;
  session_key?: string;
  user_id?: number;
  web_api_url?: string;
  auth_type?: string;
}

export interface PatientKey {
  person_id: number;
  encntr_id: number;
}

/** An encounter and whose it is. Dates are as the server writes them. */
export interface EncounterInfo extends PatientKey {
  full_name: string;
  mrn: string;
  fin: string;
  encntr_type: string;
  status: string;
  facility: string;
  nurse_unit: string;
  reg_dt_tm: string;
  disch_dt_tm: string;
  med_service: string;
}

export interface TeamAssignment {
  facility_name: string;
  service_cd: number;
  service_name: string;
  team_id: number;
  team_name: string;
  sub_team_id: number;
  sub_team_name: string;
}

export interface DeviceRegistration {
  user_id: number;
  registration_code: string;
  device_type: string;
  device_uuid: string;
  device_os_version: string;
  /** Identifier of the stored bundle; the number 0 without one. */
  bundle_version: string | 0;
  app_version: string;
}

/** Of whom something is asked: the signed-in user, unless an id is given. */
export interface OfUser {
  user_id?: number;
}

type Done = Record<string, never>;

declare module '../requests/Resources' {
  interface Resources {
    '/user/get/me': { request: { username: string }; reply: { user_id: number } };
    '/mobile/authorize': { request: OfUser & { otp_code?: string }; reply: AuthorizeResult };
    '/user/mfa/activate': { request: OfUser; reply: { secret: string } };
    '/config/get': { request: OfUser; reply: SiteConfig };
    '/user/prefs/get': { request: OfUser; reply: UserPrefs };
    '/user/prefs/update': { request: OfUser & Omit<UserPrefs, 'ext'>; reply: { status?: string } };
    '/log_event': {
      request: OfUser & { event_class: string; event_text: string; event_type: number };
      reply: Done;
    };
    '/log_hipaa': {
      request: OfUser & { program_name: string; program_detail: ''; patients: PatientKey[] };
      reply: Done;
    };
    '/encounter/info/get': {
      request: OfUser & { encntr_id: number };
      reply: EncounterInfo;
    };
    '/patient/team_assignments/get': {
      request: OfUser & PatientKey;
      reply: { assignments: TeamAssignment[] };
    };
  }

  interface ServerResources {
    'POST /auth': {
      request: { client_id: string; username: string; password: string };
      reply: AuthorizeResult;
    };
    'GET /user/:id': { request: null; reply: UserRecord };
    'POST /user/:id': {
      request: Partial<
        Pick<UserRecord, 'availability_status' | 'last_activity_dt_tm' | 'last_connected_dt_tm'>
      >;
      reply: Done;
    };
    'GET /user/:id/avatar': { request: null; reply: Blob };
    /** A JPEG in base64. */
    'POST /user/:id/avatar': { request: { image_data: string }; reply: Done };
    'POST /device': { request: DeviceRegistration; reply: Done };
    /** Sent as a form, by the phone. */
    'POST /video': {
      request: { video: Blob; length: string; filename: string };
      reply: { media_type: string; media_uuid: string };
    };
  }
}
