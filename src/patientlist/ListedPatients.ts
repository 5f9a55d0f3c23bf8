import { copyOf, opaque } from '../framework';
import type { RoleFilters } from '../navigation/records';
import {
  type PatientListProviderRecord,
  type PatientRowRecord,
  type TeamInfoRecord,
  teamLabels,
} from '../records/records';
import { applyFilter, filterByRoleProviders } from './filters';
import { selectAgain, selectedRows, withoutRows } from './selection';

/** What the list draws. */
interface DrawnRecords {
  /** Those that the role filter lets in, in the order on screen; null until they are loaded. */
  patient_list: PatientRowRecord[] | null;
  provider_list: PatientListProviderRecord[] | null;
  team_info: TeamInfoRecord[] | null;
}

/** The patients of the user's teams, and whom of them the list shows. */
export class ListedPatients {
  private _all: readonly PatientRowRecord[] = [];
  private _teamLabel = teamLabels([]);
  /** By their ids. */
  private _subTeams: ReadonlyMap<number | '', string> = new Map();

  constructor(
    private readonly _drawn: DrawnRecords,
    /** A load that is under way may lack what changes now. */
    private readonly _changing: () => void,
  ) {}

  /** All that were loaded, in the order on screen. */
  get all(): readonly PatientRowRecord[] {
    return this._all;
  }

  get areLoaded(): boolean {
    return this._drawn.patient_list !== null;
  }

  /** Those that the role filter lets in. */
  get listed(): readonly PatientRowRecord[] {
    return this._drawn.patient_list ?? [];
  }

  get teams(): readonly TeamInfoRecord[] {
    return this._drawn.team_info ?? [];
  }

  /** Those who hold the patients' roles. */
  get providers(): readonly PatientListProviderRecord[] {
    return this._drawn.provider_list ?? [];
  }

  /** For others, who may change it. */
  copy(): PatientRowRecord[] {
    return copyOf([...this.listed]);
  }

  copyOfTeams(): TeamInfoRecord[] {
    return copyOf([...this.teams]);
  }

  /** Names the team of a patient who is listed more than once. */
  teamLabel(row: PatientRowRecord): string {
    return this._teamLabel(row);
  }

  /** Those that list somebody for several of their parts, whose names the patients' records lack. */
  get dividedTeams(): number[] {
    const seen = new Set<string>();
    const found = this._all.flatMap(({ person_id, team_id }) => {
      const key = `${person_id}-${team_id}`;
      if (team_id && seen.has(key)) return team_id;
      seen.add(key);
      return [];
    });
    return [...new Set(found)];
  }

  nameSubTeams(names: ReadonlyMap<number, string>): void {
    this._subTeams = names;
    this._noteSubTeams(this._all);
  }

  /** Who was selected stays so. */
  load(patients: readonly PatientRowRecord[], providers: PatientListProviderRecord[]): void {
    selectAgain(patients, selectedRows(this.listed));
    this._noteSubTeams(patients);
    this._takeAll(patients);
    this._drawn.provider_list = opaque(providers);
  }

  loadTeams(teams: TeamInfoRecord[]): void {
    this._drawn.team_info = opaque(teams);
  }

  forget(): void {
    this._drawn.patient_list = null;
    this._drawn.team_info = null;
  }

  /** Makes a change that others have told, or that has just been stored. */
  change<T>(change: () => T): T | undefined {
    this._changing();
    return this.areLoaded ? change() : undefined;
  }

  /** Takes removed patients out. */
  drop(rows: readonly PatientRowRecord[]): void {
    this.change(() => {
      this._takeAll(withoutRows(this._all, rows));
      this.show(withoutRows(this.listed, rows));
    });
  }

  /** Puts patients on screen, in this order; without any, the same ones anew. */
  show(rows = this.listed): void {
    this._drawn.patient_list = opaque([...rows]);
  }

  filter(shows: (row: PatientRowRecord) => boolean): void {
    applyFilter(this._all, shows);
    this.show();
  }

  filterByRoles(filters: RoleFilters | null): void {
    const { primaryContactProvidersSelected = [], teamAttendingProvidersSelected = [] } = filters ?? {};
    this.show(
      filterByRoleProviders(this._all, primaryContactProvidersSelected, teamAttendingProvidersSelected),
    );
  }

  sort(inOrder: (rows: readonly PatientRowRecord[]) => PatientRowRecord[]): void {
    this._all = inOrder(this._all);
    const letIn = new Set(this.listed);
    if (this.areLoaded) this.show(this._all.filter(row => letIn.has(row)));
  }

  private _noteSubTeams(patients: readonly PatientRowRecord[]): void {
    for (const row of patients) row.sub_team = this._subTeams.get(row.sub_team_id) ?? '';
  }

  private _takeAll(patients: readonly PatientRowRecord[]): void {
    this._all = patients;
    this._teamLabel = teamLabels(patients);
  }
}
