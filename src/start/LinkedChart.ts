import type { Failure } from '../app/Reports';
import type { ReplyOf, RequestOf, Resource } from '../app/requests/Resources';
import type { PatientRowRecord, RowIdentity, TeamInfoRecord } from '../records/records';
import { loadMask } from '../ui';
import { checkMembership } from './checkMembership';
import { screenClass } from './classes';
import type { DMRouteStartPage, HandoffRouteQuery } from './DMRouteStartPage';

export interface Chart extends RowIdentity {
  page_id: number;
}

/** Nothing when the link names no patient. */
export function readChart(query: HandoffRouteQuery): Chart | undefined {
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

/** From a link to its chart: waits for the user's lists, asks who is on the chart's team, and opens the page. */
export class LinkedChart {
  /** Of a patient who may not be on the user's list, or not for this team. */
  private _name: string | undefined;

  constructor(
    private readonly _router: DMRouteStartPage,
    private readonly _chart: Chart,
    /** Ends when another page is asked for. */
    private readonly _wish: AbortSignal,
  ) {}

  open(): void {
    const { parent } = this._router;
    const uncover = parent.showLoad();
    const deadline = Date.now() + parent.defaultTimeout;
    const stop = parent.session.every(50, () => {
      const { ptList, teamInfo } = this._router;
      // Who has gone on without waiting is not interrupted by another patient's chart.
      const isAwaited = loadMask.isShown && !this._wish.aborted;
      if (isAwaited && !(ptList && teamInfo) && Date.now() < deadline) return;
      stop();
      uncover();
      if (this._wish.aborted) return;
      if (!isAwaited) this._router.nameShownPage();
      else if (ptList && teamInfo) this._checkPatient(ptList, teamInfo);
      else this._fail('timeout');
    });
  }

  /** Whose visit it is, the hospital says: a link with two patients in it opens nobody's chart. */
  private _checkPatient(patients: PatientRowRecord[], teams: TeamInfoRecord[]): void {
    const { person_id, encntr_id } = this._chart;
    const check = (person: number, name: string) => {
      this._name = name;
      if (Number(person) === person_id) this._findTeam(teams);
      else this._fail('The visit belongs to another person.');
    };
    const listed = patients.find(row => row.encntr_id === encntr_id);
    if (listed) check(listed.person_id, listed.patient_name);
    else this._ask('/encounter/info/get', { encntr_id }, visit => check(visit.person_id, visit.full_name));
  }

  /** The link may lead to a team that the user's list doesn't show. */
  private _findTeam(teams: TeamInfoRecord[]): void {
    const { team_id } = this._chart;
    const isOwn = (team: TeamInfoRecord) => Number(team.team_id) === team_id;
    const listed = teams.find(isOwn);
    if (listed || !team_id) {
      this._show(listed);
      return;
    }
    this._ask('/team/info/get', { team_list: [{ team_id }] }, ({ team_list }) =>
      this._show(team_list?.find(isOwn)),
    );
  }

  /** Under cover, as long as the user waits. */
  private _ask<R extends Resource>(
    resource: R,
    request: RequestOf<R>,
    take: (reply: ReplyOf<R>) => void,
  ): void {
    const { parent } = this._router;
    const uncover = parent.showLoad();
    this._wish.addEventListener('abort', uncover, { once: true });
    const settle = (act: () => void) => {
      const isAwaited = loadMask.isShown;
      uncover();
      if (isAwaited) act();
      else this._router.nameShownPage();
    };
    parent.apiCall(
      true,
      resource,
      request,
      reply => settle(() => take(reply)),
      failure => settle(() => this._fail(failure)),
      false,
      { timeout: 10_000, signal: this._wish },
    );
  }

  private _show(team?: TeamInfoRecord): void {
    const { parent, ptList = [], teamInfo = [] } = this._router;
    if (ptList.length === 0 || !checkMembership(parent, team)) {
      this._router._openPtList();
      return;
    }
    const Handoff = screenClass('DMHandoffNew');
    const isListed = !team || teamInfo.includes(team);
    const teams = isListed ? teamInfo : [...teamInfo, team];
    const lists = { pt_list: structuredClone(ptList), team_info: structuredClone(teams) };
    this._router._openAbove(
      parent.jqPtListPage,
      new Handoff(parent, { ...this._chart, patient_name: this._name, ...lists }),
    );
  }

  private _fail(failure: Failure): void {
    this._router.parent.reportFailure(failure, {
      component: 'DMRouteStartPage',
      method: '_openHandoff',
      errorType: 'ROUTE_FAILED',
      action: "open the patient's page",
    });
    this._router._openPtList();
  }
}
