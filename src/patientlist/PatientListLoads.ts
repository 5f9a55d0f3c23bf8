import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { offerRetry } from '../app/requests/insist';
import { Latest } from '../app/requests/Latest';
import { wordsOf } from '../app/requests/ServerRefusal';
import type { Resolve } from '../framework';
import type { PatientListReply, PatientListRequest, TeamInfoReply } from './resources';

const advice =
  'This is likely due to poor internet connectivity. Check your connection and try again or log out.';

/** The list that is loaded. */
export interface LoadsOwner {
  readonly parent: DAXELMobile;
  /** Whether patients are on screen: they stay there, and the list says that they are older. */
  readonly hasPatients: boolean;
  /** No patients came. */
  patientsFailed(): void;
  /** The list offers another try in its place. */
  offerRetry(): void;
  _refreshPtList(): void;
  _fetchTeamInfo(): void;
}

/** What the list asks when it opens, and again when something has changed. Of each kind only the newest answer counts. */
export class PatientListLoads {
  /** Whether patients are on their way. */
  isLoading = false;
  private readonly _patients = new Latest();
  private readonly _teams = new Latest();

  constructor(private readonly _owner: LoadsOwner) {}

  /** `settled` runs in the end, also after a failure, which the user has been told by then. */
  async patients(take: (reply: PatientListReply) => void, settled?: Resolve): Promise<void> {
    const isLatest = this._patients.start();
    this.isLoading = true;
    const { parent } = this._owner;
    const request: PatientListRequest = {
      user_id: parent.userId ?? 0,
      apply_user_prefs_ind: 1,
      mobile_ind: 1,
    };
    try {
      const reply = await ask(parent, '/pt_list/get', request, { timeout: 60_000 });
      if (isLatest()) {
        this.isLoading = false;
        take(reply);
      }
    } catch (failure) {
      if (isLatest()) {
        this.isLoading = false;
        void this._patientsFailed(failure, request);
      }
    }
    settled?.();
  }

  async teams(take: (reply: TeamInfoReply) => void, settled?: Resolve): Promise<void> {
    const isLatest = this._teams.start();
    const { parent } = this._owner;
    const request = {
      user_id: parent.userId ?? 0,
      team_list: (parent.userPrefs.team_list ?? []).map(team => ({ team_id: team.code })),
    };
    try {
      const reply = await ask(parent, '/team/info/get', request);
      if (isLatest()) take(reply);
    } catch (failure) {
      if (isLatest()) void this._teamsFailed(failure, request);
    }
    settled?.();
  }

  private async _patientsFailed(failure: unknown, payload: object): Promise<void> {
    const { parent, hasPatients } = this._owner;
    // One notice for one failure: the list's own, a dialog or a toast.
    const hasDialog = !hasPatients && failure === 'error';
    this._owner.patientsFailed();
    parent.reportFailure(failure, {
      component: 'DMPatientList',
      method: '_fetchPatients',
      resource: '/pt_list/get',
      payload,
      action: hasPatients || hasDialog ? undefined : 'retrieve patient list',
    });
    if (!hasDialog) return;
    const dialog = {
      error_title: 'Unable to load the Patient list.',
      error_description: advice,
    };
    if (await offerRetry(parent, failure, dialog)) this._owner._refreshPtList();
  }

  private async _teamsFailed(failure: unknown, payload: object): Promise<void> {
    const { parent } = this._owner;
    parent.reportFailure(failure, {
      component: 'DMPatientList',
      method: '_fetchTeamInfo',
      resource: '/team/info/get',
      payload,
    });
    const wantsRetry = await offerRetry(parent, failure, {
      orLogOut: true,
      error_title: 'Unable to get information of the team assigned to the current user.',
      error_description: advice,
      response_obtained_from_request: `${wordsOf(failure)}(${parent.errorCode}) in function _fetchTeamInfo within component: DMPatientList`,
    });
    if (wantsRetry) this._owner._fetchTeamInfo();
    else this._owner.offerRetry();
  }
}
