import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter } from '../app/navFilter';
import { ask } from '../app/requests/ask';
import { offerRetry } from '../app/requests/insist';
import { Latest } from '../app/requests/Latest';
import { wordsOf } from '../app/requests/ServerRefusal';
import type { Resolve } from '../framework';
import {
  type PatientListProviderRecord,
  type PatientRowRecord,
  readPatients,
  readProviders,
  readTeams,
  type TeamInfoRecord,
} from '../records/records';
import type { ListedPatients } from './ListedPatients';
import type { ListNotes } from './ListNotes';
import type { PatientListRequest } from './resources';

const advice =
  'This is likely due to poor internet connectivity. Check your connection and try again or log out.';

/** In milliseconds: after that a colleague may have moved or signed out somebody. */
const freshFor = 5 * 60_000;

/** What becomes of the loads. */
interface LoadHandlers {
  patientsLoaded(patients: PatientRowRecord[], providers: PatientListProviderRecord[]): void;
  teamsLoaded(teams: TeamInfoRecord[]): void;
  /** None came, and none are on screen. */
  patientsFailed(): void;
  /** The user has given up. */
  teamsFailed(): void;
  /** The user wants another try. */
  reloadPatients(): void;
}

/** What the list asks when it opens, and again when something has changed. Of each kind only the newest answer counts. */
export class PatientListLoads {
  private readonly _patients = new Latest();
  private readonly _teams = new Latest();
  private _isLoading = false;
  /** Whether the load that is under way is one that nobody waits for. */
  private _isUnasked = false;
  /** Whose patients were asked for: the saved choice of teams. */
  private _wanted = '';
  /** When those on screen came. */
  private _loadedAt = new Date();
  private _isOutdated = false;

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _shown: Pick<ListedPatients, 'areLoaded'>,
    private readonly _notes: ListNotes,
    private readonly _handlers: LoadHandlers,
  ) {}

  /** Whether the user has chosen other teams since the patients were asked for. */
  get areOfOtherTeams(): boolean {
    return this._wanted !== savedTeams(this._app);
  }

  /** Whether those on screen have been there for a while, and no others are on their way that somebody waits for. */
  get areOld(): boolean {
    const age = Math.abs(Date.now() - this._loadedAt.getTime());
    return this._shown.areLoaded && (!this._isLoading || this._isUnasked) && age > freshFor;
  }

  /**
   * What could not be loaded again is asked for once more: a phone that wakes may find its network only a moment later.
   * Who has put off the password would be asked for it each time. The header's notes stay: they would be read aloud again.
   */
  keepUp(): void {
    const isOutdated = this._isOutdated && this._shown.areLoaded;
    if (isOutdated && !this._isLoading && this._app.password) void this.patients(undefined, true);
  }

  /** They can't be loaded again for now. */
  outdate(): void {
    this._isOutdated = true;
    this.tellAge();
  }

  /** The answer to a running load may lack what changes now: then the list is asked for once more. */
  changing(): void {
    if (this._isLoading) void this.patients();
  }

  /**
   * Those on screen stay there until the new ones have come. `settled` runs in the end, also after a failure, which the
   * user has been told by then.
   */
  async patients(settled?: Resolve, isUnasked = false): Promise<void> {
    const isLatest = this._patients.start();
    this._isLoading = true;
    this._isUnasked = isUnasked;
    this._wanted = savedTeams(this._app);
    const { areLoaded } = this._shown;
    this._notes.set({ is_loading: areLoaded && !isUnasked, ...(!areLoaded && { outdated_since: '' }) });
    const request: PatientListRequest = {
      user_id: this._app.userId ?? 0,
      apply_user_prefs_ind: 1,
      mobile_ind: 1,
    };
    try {
      const reply = await ask(this._app, '/pt_list/get', request, { timeout: 60_000 });
      if (isLatest()) {
        this._isLoading = false;
        const patients = readPatients(reply);
        this._loadedAt = new Date();
        this._isOutdated = false;
        this._handlers.patientsLoaded(patients, readProviders(reply));
        // Once they are drawn: the rows move up when the note goes, and those drawn later would take taps meant for others.
        this._notes.set({ is_loading: false, outdated_since: '' });
      }
    } catch (failure) {
      if (isLatest()) {
        this._isLoading = false;
        void this._patientsFailed(failure, request);
      }
    }
    settled?.();
  }

  async teams(settled?: Resolve): Promise<void> {
    const isLatest = this._teams.start();
    const { userId, userPrefs } = this._app;
    const team_list = (userPrefs.team_list ?? []).map(team => ({ team_id: team.code }));
    const request = { user_id: userId ?? 0, team_list };
    try {
      const reply = await ask(this._app, '/team/info/get', request);
      if (isLatest()) {
        if (!Array.isArray(reply.team_list) && this._app.userPrefs.team_list?.length)
          throw new Error('The answer holds no team_list.');
        this._handlers.teamsLoaded(readTeams(reply));
      }
    } catch (failure) {
      if (isLatest()) void this._teamsFailed(failure, request);
    }
    settled?.();
  }

  /** Says when the patients on screen came, if they could not be loaded since: with the date, if that was another day. */
  tellAge(): void {
    if (!this._isOutdated) return;
    const at = dayjs(this._loadedAt);
    const date = this._app.daxelMobileUtilities._parseAndFormatDateContent(at.format('MM/DD/YYYY'));
    const day = at.isSame(dayjs(), 'day') ? '' : `${date.slice(0, 5)} `;
    this._notes.set({ outdated_since: day + at.format('HH:mm') });
  }

  private async _patientsFailed(failure: unknown, payload: object): Promise<void> {
    const { _app: app } = this;
    const { areLoaded } = this._shown;
    // One notice for one failure: the list's own, a dialog or a toast.
    const hasDialog = !areLoaded && failure === 'error';
    if (areLoaded) {
      this._notes.set({ is_loading: false });
      this.outdate();
    } else this._handlers.patientsFailed();
    app.reportFailure(failure, {
      component: 'DMPatientList',
      method: '_fetchPatients',
      resource: '/pt_list/get',
      payload,
      action: areLoaded || hasDialog ? undefined : 'retrieve patient list',
    });
    if (!hasDialog) return;
    const dialog = {
      error_title: 'Unable to load the Patient list.',
      error_description: advice,
    };
    if (await offerRetry(app, failure, dialog)) this._handlers.reloadPatients();
  }

  private async _teamsFailed(failure: unknown, payload: object): Promise<void> {
    const { _app: app } = this;
    app.reportFailure(failure, {
      component: 'DMPatientList',
      method: '_fetchTeamInfo',
      resource: '/team/info/get',
      payload,
    });
    const wantsRetry = await offerRetry(app, failure, {
      orLogOut: true,
      error_title: 'Unable to get information of the team assigned to the current user.',
      error_description: advice,
      response_obtained_from_request: `${wordsOf(failure)}(${app.errorCode}) in function _fetchTeamInfo within component: DMPatientList`,
    });
    if (wantsRetry) void this.teams();
    else this._handlers.teamsFailed();
  }
}

/** Tells one choice from another, however it is written. */
function savedTeams({ userPrefs }: DAXELMobile): string {
  const { facility, service, team, subteam } = savedNavFilter(userPrefs);
  return JSON.stringify(
    [facility, service, team, subteam].map(level => level.map(({ code }) => code).sort()),
  );
}
