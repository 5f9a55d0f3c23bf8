import type { DAXELMobile } from '../app/DAXELMobile';
import type { PushNotificationPayload } from '../inbox/events';
import type { PatientRowRecord, RowIdentity, TeamInfoRecord } from '../patientlist/records';
import { pages } from '../ui';
import { screenClass } from './classes';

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
  /** What was tapped while nobody was signed in, and the page that it asked for. */
  private _tapped: { locationHash: string; additionalData: object } | undefined;

  constructor(readonly parent: DAXELMobile) {
    const openConversation = (payload?: PushNotificationPayload) =>
      this.open(conversationHash(payload) ?? 'inbox', payload);
    parent.mediator.add('DMRouteStartPage', {
      onTapNewMessage: openConversation,
      onTapNewConversation: openConversation,
      onTapNewReminder: payload => this.open('inbox', payload),
      onPtListLoaded: patients => {
        this._forgetWithSession();
        this.ptList = patients;
      },
      onTeamInfoLoaded: teams => {
        this._forgetWithSession();
        this.teamInfo = teams;
      },
    });
  }

  /** Without a hash it takes the address's own. A tapped notification comes along as additional data. */
  open(locationHash?: string, additionalData?: object): void {
    this._wish.abort();
    this._wish = new AbortController();
    if (locationHash !== undefined) location.hash = locationHash;
    if (!this.parent.loggedIn) {
      this._tapped = locationHash && additionalData ? { locationHash, additionalData } : undefined;
      return;
    }

    const tapped = this._tapped?.locationHash === currentHash() ? this._tapped.additionalData : undefined;
    this._tapped = undefined;
    const page = locationHash && findPage(locationHash);
    if (page && !(locationHash === 'inbox' && additionalData)) this.parent.openPage(page);
    else this._route(additionalData ?? tapped);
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

  private _route(additionalData?: object): void {
    if (this.matchHash('conversation/:conversation_id')) this._openConversation();
    else if (this.matchHash('handoff-data')) this._openHandoff(this.getQueryStrHash());
    else if (this.matchHash('inbox/create')) this._openCreateConvo();
    else if (this.matchHash('patient-list')) this._openPtList();
    else if (this.matchHash('inbox')) this._openInbox(additionalData);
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

  /** The chart opens once it is known who is on its team. */
  _openHandoff(query: HandoffRouteQuery = {}): void {
    const { parent } = this;
    const { signal } = this._wish;
    const chart = readChart(query);
    if (!chart) {
      this._openPtList();
      return;
    }
    if (!pages.active?.isConnected) {
      // The sign-in page has gone: the list is there meanwhile, and the link stays in the address.
      const { hash } = location;
      this._openPtList();
      location.hash = hash;
    }

    const uncover = parent.showLoad();
    const origin = parent.pageHistory.at(-1);
    const deadline = Date.now() + parent.defaultTimeout;
    const stop = parent.session.every(50, () => {
      const { ptList, teamInfo } = this;
      const isInFront = parent.pageHistory.at(-1) === origin;
      if (!isInFront) uncover(); // a question about a failed load has to be answered first
      const isLate = Date.now() > deadline;
      const isReady = isInFront && ptList && teamInfo;
      if (!signal.aborted && !isReady && !isLate) return;
      stop();
      uncover();
      if (signal.aborted) return;
      if (isReady) this._openChart(chart, ptList, teamInfo);
      else this._failToOpenChart('timeout');
    });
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
    nameShownPage();
  }

  /** A tapped notification shows the folder of the alerts. */
  _openInbox(payload?: object): void {
    const { daxelInbox, mediator } = this.parent;
    if (!daxelInbox) {
      this._openPtList();
      return;
    }
    const { data } = daxelInbox;
    if (payload) data.is_inbox_opened_by_pressed_notification = !data.is_inbox_opened_by_pressed_notification;
    mediator.broadcast('OpenInbox');
    nameShownPage();
  }

  private _openChart(chart: Chart, ptList: PatientRowRecord[], teamInfo: TeamInfoRecord[]): void {
    const { parent } = this;
    const { signal } = this._wish;
    const isOwnTeam = ({ team_id }: TeamInfoRecord) => team_id === chart.team_id;
    const open = (team?: TeamInfoRecord) => {
      if (signal.aborted) return;
      if (team?.team_prsnl_required === 1 && team.user_is_member !== 1) {
        parent.showNotification(
          `You are not a member of the team: ${team.service_name} - ${team.team_name}`,
          {
            type: 'error',
          },
        );
        this._openPtList();
        return;
      }
      const Handoff = screenClass('DMHandoffNew');
      const data = { ...chart, pt_list: structuredClone(ptList), team_info: structuredClone(teamInfo) };
      this._openAbove(parent.jqPtListPage, new Handoff(parent, data));
    };

    const team = teamInfo.find(isOwnTeam);
    if (ptList.length === 0) this._openPtList();
    else if (team || !chart.team_id) open(team);
    else {
      // The link leads to a team that the user's list doesn't show.
      const request = parent.apiCall(
        false,
        '/team/info/get',
        { team_list: [{ team_id: chart.team_id }] },
        ({ team_list }) => open(team_list?.find(isOwnTeam)),
        failure => !signal.aborted && this._failToOpenChart(failure),
        false,
      );
      signal.addEventListener('abort', () => request?.abort());
    }
  }

  private _failToOpenChart(failure: string | Error | undefined): void {
    this.parent.reportFailure(failure, {
      component: 'DMRouteStartPage',
      method: '_openHandoff',
      errorType: 'ROUTE_FAILED',
      action: "open the patient's page",
    });
    this._openPtList();
  }

  /** Opens a passing page, from which the way back leads over a main page even right after the sign-in. */
  private _openAbove(mainPage: HTMLElement | null, page: { render(): HTMLElement }): void {
    const { parent } = this;
    const { pageHistory, jqPtListPage } = parent;
    const below = mainPage ?? jqPtListPage;
    if (below && pageHistory.length <= 2) {
      parent.addToHistory(below);
      const [before, added] = pageHistory.slice(-2);
      if (added && before?.page === added.page) pageHistory.pop(); // the user comes from there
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

interface Chart extends RowIdentity {
  page_id: number;
}

/** Nothing when the link names no patient. */
function readChart(query: HandoffRouteQuery): Chart | undefined {
  const idOf = (name: string) => (typeof query[name] === 'number' ? query[name] : 0);
  const chart = {
    person_id: idOf('person_id'),
    encntr_id: idOf('encntr_id'),
    service_cd: idOf('service_cd'),
    team_id: idOf('team_id') || ('' as const),
    sub_team_id: idOf('sub_team_id') || ('' as const),
    page_id: idOf('page_id'),
  };
  return chart.person_id && chart.encntr_id ? chart : undefined;
}

function conversationHash(payload?: PushNotificationPayload): string | undefined {
  const id = String(payload?.conversation_id);
  return /^\d+$/.test(id) ? `conversation/${id}` : undefined;
}

function currentHash(): string {
  return location.hash.slice(1);
}

/** Puts the address right, where a link has led back to the page that was on screen. */
function nameShownPage(): void {
  const locationHash = pages.active?.getAttribute('location_hash');
  if (locationHash) location.hash = locationHash;
}

function findPage(locationHash: string): HTMLElement | undefined {
  const found = [...document.querySelectorAll<HTMLElement>('.ui-page[location_hash]')].filter(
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
