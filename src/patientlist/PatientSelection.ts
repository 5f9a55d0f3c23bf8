import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import {
  type PatientListProviderRecord,
  type PatientRoleRecord,
  type PatientRowRecord,
  rowKey,
} from '../records/records';
import { markup } from '../ui';
import { removePatients, signOutPatients } from './changePatients';
import type { ListedPatients } from './ListedPatients';
import type { PatientRows } from './PatientRows';
import type { PatientTasks } from './PatientTasks';
import { removalDialog } from './removalDialog';
import {
  notMemberNotice,
  readOnlyTeamsOf,
  selectAgain,
  selectedRows,
  signOutProvider,
  withoutRows,
} from './selection';
import { showUndonePage } from './showUndonePage';
import { tellSignOut } from './tellSignOut';

interface SelectionSurroundings {
  /** The page on which the list stands. */
  page(): HTMLElement | null;
  rows(): Pick<PatientRows, 'shown' | 'offerSelection'>;
  reloadPatients(): void;
}

/** The choice of rows, and what is done to the chosen: removal and sign-out. */
export class PatientSelection {
  /** Whether the rows show their boxes. */
  isOpen = false;

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _patients: ListedPatients,
    private readonly _tasks: Pick<PatientTasks, 'areSaved'>,
    private readonly _surroundings: SelectionSurroundings,
  ) {}

  open(): void {
    this._offerBoxes(true);
    this._app.mediator.broadcast('OpenLeftActionMenu', [false]);
    this.count();
  }

  close(): void {
    this.end();
    this._app.mediator.broadcast('OpenLeftActionMenu', [true]);
  }

  /** Puts the boxes away and forgets the choice, without telling the header and the footer. */
  end(): void {
    this._offerBoxes(false);
    this.selectAll(false);
  }

  selectAll(selected: boolean): void {
    for (const row of this._surroundings.rows().shown) row.select(selected && !row.ptData.select_disabled);
    this.count();
  }

  /** Tells how many of the rows on screen are selected. */
  count(): void {
    const shown = this._patients.listed.filter(row => !row.filtered);
    const counts: [number, number] = [shown.filter(row => row.selected).length, shown.length];
    this._app.mediator.broadcast('CountTotalNumberOfSelectedPatients', counts);
  }

  /** The list may have been loaded again since its menu opened. */
  askToRemove(row: PatientRowRecord): void {
    const listed = this._patients.listed.find(it => rowKey(it) === rowKey(row));
    if (listed) listed.selected = true;
    this._app.mediator.broadcast('RequestToRemovePatients');
  }

  confirmRemoval(): void {
    const { _app: parent } = this;
    const rows = this._chosen(
      'If you wish to remove patients from the team list, please select them using the checkboxes on the left-hand column.',
    );
    if (!rows || !this._tasks.areSaved(rows)) {
      // After the header, which ends its selection at every request.
      queueMicrotask(() => this._asked());
      return;
    }

    const dialog = removalDialog(rows, {
      onRemove: () => this._remove(rows, dialog),
      onCancel: () => {
        parent.mediator.broadcast('CloseRemovePatient');
        parent.closePage(dialog);
      },
    });
    dialog.querySelector('[data-close]')?.addEventListener('click', () => parent.closePage(dialog));
    parent.openPage(dialog, () => this._asked(), true);
  }

  /** Hands one role of the selected patients to a provider. */
  async signOut(
    role: PatientRoleRecord,
    provider: Pick<PatientListProviderRecord, 'person_id' | 'full_name'>,
  ): Promise<void> {
    const { _app: parent } = this;
    const rows = this._chosen('If you wish to sign patients out, please select them first.');
    if (!rows) return;
    this.close();
    const receiver = signOutProvider(provider, this._patients.providers);
    const outcome = await parent.coverWhile(
      signOutPatients(parent, rows, role, receiver),
      this._surroundings.page(),
    );
    this._selectAgain(outcome.failed);
    tellSignOut(parent, role, receiver, outcome, row => this._nameOf(row));
    this._surroundings.reloadPatients(); // who failed may be on another team by now
  }

  private async _remove(rows: readonly PatientRowRecord[], dialog: HTMLElement): Promise<void> {
    const { _app: parent } = this;
    const failed = await parent.coverWhile(removePatients(parent, rows), dialog);
    const names = failed.map(row => this._nameOf(row));
    this._patients.drop(rows.filter(row => !failed.includes(row)));
    this.count();
    if (failed.length === 0 && !this._hasOthers(rows)) parent.mediator.broadcast('CloseRemovePatient');
    parent.closePage(dialog);
    if (failed.length === 0) return;
    this._selectAgain(failed);
    parent.reportFailure(`${failed.length} of ${rows.length} failed`, {
      component: 'DMPatientList',
      method: '_removeSelectedPatients',
    });
    showUndonePage(parent, {
      title: 'Remove Patients',
      failure: 'Failed to remove patients.',
      advice: 'They may still be on the list:',
      names,
    });
  }

  /** Those whose removal or sign-out has failed, for another try. */
  private _selectAgain(rows: readonly PatientRowRecord[]): void {
    if (rows.length === 0 || this._hasOthers(rows)) return;
    selectAgain(this._patients.listed, rows);
    for (const row of this._surroundings.rows().shown) row.select(row.ptData.selected === true);
    if (selectedRows(this._patients.listed).length > 0) this.open();
  }

  /** Whether the user has not waited, and has selected others meanwhile: theirs is the choice that counts. */
  private _hasOthers(rows: readonly PatientRowRecord[]): boolean {
    return withoutRows(selectedRows(this._patients.listed), rows).length > 0;
  }

  private _nameOf(row: PatientRowRecord): string {
    const team = this._patients.teamLabel(row);
    return team ? `${row.patient_name} (${team})` : row.patient_name;
  }

  private _offerBoxes(isOffered: boolean): void {
    this.isOpen = isOffered;
    this._surroundings.rows().offerSelection(isOffered);
  }

  /** The rows to act on; nothing, and a notice, when there are none or when their team lets only its members do it. */
  private _chosen(advice: string): PatientRowRecord[] | null {
    const { _app: parent } = this;
    const { listed, teams } = this._patients;
    const rows = selectedRows(listed);
    const closed = readOnlyTeamsOf(rows, teams, isOn(parent.userPrefs.team_read_only_sec));
    if (rows.length > 0 && closed.length === 0) return rows;
    const notice =
      closed.length > 0
        ? notMemberNotice(closed)
        : markup`<p><b><big>No patients selected.</big></b></p><p>${advice}</p>`;
    parent.showNotification(notice, { type: 'error' });
    return null;
  }

  /** Back on the list: without boxes a selection would go unseen, and with them the header counts on. */
  private _asked(): void {
    if (this.isOpen) this.open();
    else this.selectAll(false);
  }
}
