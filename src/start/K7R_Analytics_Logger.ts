/** Texts that read as numbers go on as they are; what has no usable value is null. */
type UsageNumber = number | string | null;

/** In the order in which they are sent. */
interface UsageSession {
  dim_app_id: UsageNumber;
  app_version: string | null;
  client_id: UsageNumber;
  extract_domain: string | null;
  extract_domain_cd: UsageNumber;
  prsnl_id: UsageNumber;
  position_cd: UsageNumber;
  position_name: string | null;
}

interface UsagePersonAttribute {
  person_id?: UsageNumber;
  encntr_id?: UsageNumber;
  encntr_type_cd?: UsageNumber;
  encntr_type?: string | null;
}

export interface UsageAttribute {
  usage_attr_name?: string | null;
  usage_val_text?: string | null;
  usage_val_num?: UsageNumber;
  usage_val_json?: object;
}

interface UsageEvent {
  event_name: string;
  prsn_attr: Required<UsagePersonAttribute>[];
  usage_attr: Required<UsageAttribute>[];
  /** UTC, with milliseconds. */
  access_dt_tm: string;
}

/** The body of a request to the usage service. */
export interface UsageReport extends UsageSession {
  events: UsageEvent[];
}

/**
 * Tells the usage service what clinicians do with the app. Nothing is sent twice, whatever comes of it,
 * and nothing at all without the service's address.
 */
export class K7RAnalyticsLogger {
  private readonly _options = { batchTimeout: 2500, autoParseVersion: true };
  private readonly _api = { baseUrl: '' };
  private _session = this.scrubSessionInput({});
  private _queue: UsageEvent[] = [];
  private _batchTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(baseUrl = '') {
    this.setConfig({}, { baseUrl });
  }

  setConfig(options: Partial<typeof this._options> = {}, api: Partial<typeof this._api> = {}): void {
    Object.assign(this._options, options);
    Object.assign(this._api, api);
    this._api.baseUrl = this._api.baseUrl.replace(/\/$/, '');
  }

  /** Fields that are not given keep their values. */
  setSession(session: Partial<UsageSession>): void {
    this._session = this.scrubSessionInput({ ...this._session, ...session });
    this.determineAppVersion();
  }

  /** The applications 1 and 2 have their version in the address. */
  determineAppVersion(): void {
    const { dim_app_id, app_version } = this._session;
    if (!this._options.autoParseVersion || app_version || ![1, 2].includes(Number(dim_app_id))) return;
    const segments = location.pathname.split('/');
    this._session.app_version = segments.findLast(segment => segment.split('.').length > 2) ?? null;
  }

  /** Sends the event with the next batch, or at once with all that wait for it. */
  logUsage(
    immediate = false,
    event_name = '',
    prsn_attr: UsagePersonAttribute[] = [],
    usage_attr: UsageAttribute[] = [],
  ): void {
    const name = this._text(event_name);
    if (!name) return;
    this._queue.push({
      event_name: name,
      prsn_attr: prsn_attr.map(({ person_id, encntr_id, encntr_type_cd, encntr_type }) => ({
        person_id: this._number(person_id),
        encntr_id: this._number(encntr_id),
        encntr_type_cd: this._number(encntr_type_cd),
        encntr_type: this._text(encntr_type),
      })),
      usage_attr: usage_attr.map(({ usage_attr_name, usage_val_text, usage_val_num, usage_val_json }) => ({
        usage_attr_name: this._text(usage_attr_name),
        usage_val_text: this._text(usage_val_text),
        usage_val_num: this._number(usage_val_num),
        usage_val_json: usage_val_json && this.validateType(usage_val_json, 'json') ? usage_val_json : {},
      })),
      access_dt_tm: new Date().toISOString(),
    });
    if (immediate) void this._sendEventsToAPI();
    else this._watchForBatch();
  }

  validateType(value: unknown, kind: 'number' | 'string' | 'json'): boolean {
    if (kind === 'string') return typeof value === 'string';
    if (kind === 'number') {
      return typeof value === 'string'
        ? value.trim() !== '' && Number.isFinite(+value)
        : Number.isFinite(value);
    }
    try {
      return JSON.stringify(value) !== undefined;
    } catch {
      return false;
    }
  }

  scrubSessionInput(session: Partial<UsageSession>): UsageSession {
    return {
      dim_app_id: this._number(session.dim_app_id),
      app_version: this._text(session.app_version),
      client_id: this._number(session.client_id),
      extract_domain: this._text(session.extract_domain),
      extract_domain_cd: this._number(session.extract_domain_cd),
      prsnl_id: this._number(session.prsnl_id),
      position_cd: this._number(session.position_cd),
      position_name: this._text(session.position_name),
    };
  }

  _watchForBatch(): void {
    this._batchTimer ??= setTimeout(() => this._sendEventsToAPI(), this._options.batchTimeout);
  }

  async _sendEventsToAPI(): Promise<void> {
    clearTimeout(this._batchTimer);
    this._batchTimer = undefined;
    const events = this._queue;
    this._queue = [];
    const { baseUrl } = this._api;
    if (!baseUrl || events.length === 0) return;

    const report: UsageReport = { events, ...this._session };
    let reply: Response;
    try {
      reply = await fetch(`${baseUrl}/usage/log`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        credentials: 'omit',
        body: JSON.stringify(report),
      });
    } catch (error) {
      console.error('[K7R_Analytics_Logger] The data warehouse usage request failed to send.', error);
      return;
    }
    const text = reply.status === 200 ? await reply.text().catch(() => '') : '';
    if (isRefusal(text)) {
      console.error(
        '[K7R_Analytics_Logger] The data warehouse usage request was sent but failed to record.',
        text,
      );
    }
  }

  private _number(value: UsageNumber | undefined): UsageNumber {
    return value && Number(value) !== 0 && this.validateType(value, 'number') ? value : null;
  }

  private _text(value: string | null | undefined): string | null {
    return (this.validateType(value, 'string') && value?.toLowerCase().trim()) || null;
  }
}

function isRefusal(reply: string): boolean {
  try {
    return Object(JSON.parse(reply)).success !== true;
  } catch {
    return false;
  }
}

export const K7R_Analytics_Logger = new K7RAnalyticsLogger(window.usageServiceUrl);
