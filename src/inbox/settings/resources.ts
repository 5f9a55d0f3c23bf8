import type { Flag, OfUser } from '../../app/session/sessionResources';

/** What the inbox lists. */
export interface InboxChoices {
  inbox_show_role: unknown[];
  inbox_show_regarding: unknown[];
  inbox_show_dismissed?: number;
  inbox_show_hours_back?: number;
  mobile_message_center_lookback_days?: number;
}

/** What the app stores is true or false. */
export type SoundFlag = Flag | boolean;

declare module '../../app/session/sessionResources' {
  /** By which sounds the hospital announces alerts and messages: "default", or a file of the app's. */
  interface UserPrefs {
    play_notification_sound_ind?: SoundFlag;
    play_critical_notification_sound_ind?: SoundFlag;
    file_name_sound_normal_notification?: string;
    file_name_sound_critical_notification?: string;
    /** 0 until the preferences above have been stored once. */
    user_already_set_sound_settings_ind?: SoundFlag;
  }
}

declare module '../../app/requests/Resources' {
  interface Resources {
    /** The next sign-in reads the same from the user's preferences. */
    '/inbox/settings/update': { request: OfUser & InboxChoices; reply: object };
  }
}
