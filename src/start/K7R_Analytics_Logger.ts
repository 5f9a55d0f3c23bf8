export interface UsageSession {
  dim_app_id: number;
  app_version: string;
  client_id: number | string;
  extract_domain: string;
  extract_domain_cd: number;
  prsnl_id: number;
  position_cd: number;
  position_name: string;
}

export interface UsagePersonAttribute {
  person_id?: number;
  encntr_id?: number;
  encntr_type_cd?: number;
  encntr_type?: string;
}

export interface UsageAttribute {
  usage_attr_name?: string;
  usage_val_text?: string;
  usage_val_num?: number;
  usage_val_json?: object;
}

/** What clinicians do with the app, for the usage service. For now it only keeps the session: no event leaves the phone. */
class K7RAnalyticsLogger {
  session: Partial<UsageSession> = {};

  setSession(session: Partial<UsageSession>): void {
    Object.assign(this.session, session);
  }

  logUsage(
    _immediate: boolean,
    _eventName: string,
    _personAttributes: UsagePersonAttribute[] = [],
    _usageAttributes: UsageAttribute[] = [],
  ): void {}
}

export const K7R_Analytics_Logger = new K7RAnalyticsLogger();
