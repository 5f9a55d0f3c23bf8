import type { DAXELMobile } from '../app/DAXELMobile';
import type { PushNotificationPayload } from '../inbox/events';
import type { PatientRowRecord, TeamInfoRecord } from '../records/records';
import { closePopup, pages } from '../ui';
import { screenClass } from './classes';
import { LinkedChart, readChart } from './LinkedChart';

/** The name and value pairs of a link to a chart. */
export type HandoffRouteQuery = Record<string, number | string>;

/**
 * Opens the page that the address names: after the sign-in, and when a notification is tapped. Each page writes its
 * `location_hash` into the address, so that the user finds it again when the app has restarted.
 */
export class DMRouteStartPage {
  // As the patient list has told them in this session.
  ptList: PatientRowRecord[] | undefined;
  teamInfo: TeamInfoRecord[] | undefined;

  /** Ends when another page is asked for. */
  private _wish = new AbortController();

  constructor(readonly parent: DAXELMobile) {
    const openConversation = (payload?: PushNotificationPayload) => {
      const hash = conversationHash(payload);
      this.open(hash ?? 'inbox', hash ? payload : {}); // no alert is looked for
    };
    parent.mediator.add('DMRouteStartPage', {
      onTapNewMessage: openConversation,
      onTapNewConversation: openConversation,
      // Several that were tapped as one come without a payload.
      onTapNewReminder: payload => this.open('inbox', payload ?? {}),
      onPtListLoaded: patients => {
        this._forgetWithSession();
        this.ptList = patients;
      },
      onTeamInfoLoaded: teams => {
        this._forgetWithSession();
        this.teamInfo = teams;
      },
      onPtListFailed: () => {
        this._wish.abort();
        this.nameShownPage();
      },
    });
  }

  /** Without a hash it takes the address's own. A tapped notification comes along as additional data. */
  open(locationHash?: string, additionalData?: object): void {
    this._wish.abort();
    this._wish = new AbortController();
    if (locationHash !== undefined) location.hash = locationHash;
    if (!this.parent.loggedIn) {
      // The address keeps it until the sign-in, over a restart, too.
      if (additionalData && locationHash === 'inbox') location.hash = hashOfAlert(additionalData);
      return;
    }

    const page = locationHash && findPage(locationHash);
    if (page && !(locationHash === 'inbox' && additionalData)) this.parent.openPage(page);
    else this._route(additionalData);
    // The inbox may have been on screen already, and over it the alert of another patient. Only now: with some a page closes,
    // and the address would name the one below it.
    if (additionalData) while (!isWriting() && closePopup());
  }

  /** Whether the address's hash holds a path such as "conversation/:conversation_id". */
  matchHash(pattern: string): boolean {
    return pathExpression(pattern).test(currentHash());
  }

  /** The numbers in the place of the ":name" pieces. */
  getHashValues(pattern: string): number[] {
    const [, ...values] = pathExpression(pattern).exec(currentHash()) ?? [];
    return values.map(value => Number.parseInt(value, 10));
  }

  getQueryStrHash(): HandoffRouteQuery | undefined {
    const [, query] = /\?(.*)/.exec(currentHash()) ?? [];
    if (query === undefined) return undefined;
    return Object.fromEntries([...new URLSearchParams(query)].map(([name, text]) => [name, readValue(text)]));
  }

  /** Puts the address right, where a link has led to no page of its own. */
  nameShownPage(): void {
    const locationHash = pages.active?.getAttribute('location_hash');
    if (locationHash) location.hash = locationHash;
  }

  private _route(payload?: object): void {
    if (this.matchHash('conversation/:conversation_id')) this._openConversation();
    else if (this.matchHash('handoff-data')) this._openHandoff(this.getQueryStrHash());
    else if (this.matchHash('inbox/create')) this._openCreateConvo();
    else if (this.matchHash('patient-list')) this._openPtList();
    else if (this.matchHash('inbox')) this._openInbox(payload ?? this.getQueryStrHash());
    else this._openPtList();
  }

  _openConversation(): void {
    const [conversationId] = this.getHashValues('conversation/:conversation_id');
    if (!conversationId) {
      this._openInbox();
      return;
    }
    const { parent } = this;
    const ViewConversation = screenClass('DMViewConversation');
    this._openAbove(parent.jqInboxPage, new ViewConversation(parent, conversationId));
  }

  _openHandoff(query: HandoffRouteQuery = {}): void {
    const chart = readChart(query);
    const { hash } = location;
    // Right after the sign-in no page is on screen: the user waits on the list.
    if (!chart || !pages.active?.isConnected) this._openPtList();
    if (!chart) return;
    location.hash = hash;
    new LinkedChart(this, chart, this._wish.signal).open();
  }

  _openCreateConvo(): void {
    const { parent } = this;
    const { jqInboxPage } = parent;
    if (!jqInboxPage) {
      this._openPtList();
      return;
    }
    const CreateConversation = screenClass('DMCreateConversation');
    const page = new CreateConversation(parent, jqInboxPage, conversation =>
      parent.mediator.broadcast('NewConversation', [conversation]),
    );
    this._openAbove(jqInboxPage, page);
  }

  _openPtList(): void {
    const { jqPtListPage } = this.parent;
    if (jqPtListPage) this.parent.openPage(jqPtListPage);
    this.nameShownPage();
  }

  /** A tapped notification shows the folder of the alerts. */
  _openInbox(payload?: object): void {
    const { daxelInbox, mediator } = this.parent;
    if (!daxelInbox) {
      this._openPtList();
      return;
    }
    const { data } = daxelInbox;
    if (payload) {
      data.pressed_notification = payload;
      data.is_inbox_opened_by_pressed_notification = !data.is_inbox_opened_by_pressed_notification;
    }
    mediator.broadcast('OpenInbox');
    this.nameShownPage();
  }

  /** Opens a passing page, from which the way back leads over a main page even right after the sign-in. */
  _openAbove(mainPage: HTMLElement | null, page: { render(): HTMLElement }): void {
    const { parent } = this;
    const { pageHistory, jqPtListPage } = parent;
    const below = mainPage ?? jqPtListPage;
    if (below && pageHistory.length <= 2) {
      parent.addToHistory(below);
      if (pageHistory.at(-1)?.page === pageHistory.at(-2)?.page) pageHistory.pop(); // the user comes from there
    }
    parent.openPage(page.render(), null, true);
  }

  /** Another user's links are not judged by these lists. */
  private _forgetWithSession(): void {
    if (this.ptList || this.teamInfo) return;
    const forget = () => {
      this.ptList = this.teamInfo = undefined;
    };
    this.parent.session.signal.addEventListener('abort', forget, { once: true });
  }
}

function conversationHash(payload?: PushNotificationPayload): string | undefined {
  const id = String(payload?.conversation_id);
  return /^\d+$/.test(id) ? `conversation/${id}` : undefined;
}

/** Its ids alone: what else a notification says may be about a patient. */
function hashOfAlert({ reminder_id, notification_id }: Partial<PushNotificationPayload>): string {
  return `inbox?reminder_id=${Number(reminder_id) || 0}&notification_id=${Number(notification_id) || 0}`;
}

/** The reason of a refusal, say: it would be lost, and its popup names whose order it is. */
function isWriting(): boolean {
  return [...document.querySelectorAll<HTMLTextAreaElement>('.ui-popup textarea')].some(
    ({ value, defaultValue }) => value.trim() && value !== defaultValue, // a site's alert may hold one, filled in
  );
}

function currentHash(): string {
  return location.hash.slice(1);
}

function findPage(locationHash: string): HTMLElement | undefined {
  const found = [...document.querySelectorAll<HTMLElement>('body > .ui-page[location_hash]')].filter(
    page => page.getAttribute('location_hash') === locationHash,
  );
  if (found.length > 1) {
    console.warn('DMRouteStartPage::open found more than one matching page. Opening the first page matched.');
  }
  return found[0];
}

/** The path may stand anywhere in the hash. */
function pathExpression(pattern: string): RegExp {
  const texts = pattern.split(/:[\w-]+/).map(text => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'));
  return new RegExp(texts.join('([\\w-]+)'));
}

function readValue(text: string): number | string {
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : Number(text);
}
