import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import type {
  PatientListProviderRecord,
  PatientRoleRecord,
  PatientRowRecord,
  TeamInfoRecord,
} from '../records/records';
import { markup } from '../ui';
import { removePatients, signOutPatients } from './changePatients';
import type { PatientRows } from './PatientRows';
import type { PatientTasks } from './PatientTasks';
import { removalDialog } from './removalDialog';
import { notMemberNotice, readOnlyTeamsOf, selectAgain, selectedRows, signOutProvider } from './selection';
import { tellSignOut } from './tellSignOut';
import { tellUndone } from './tellUndone';

/** The list whose patients are selected. */
export interface SelectionOwner {
  readonly parent: DAXELMobile;
  /** The page on which the list stands. */
  readonly page: HTMLElement | null;
  /** Those that the role filter lets in. */
  readonly listed: readonly PatientRowRecord[];
  readonly teams: readonly TeamInfoRecord[];
  readonly providers: readonly PatientListProviderRecord[];
  readonly rows: Pick<PatientRows, 'shown' | 'offerSelection'>;
  readonly tasks: Pick<PatientTasks, 'areSaved'>;
  teamLabel(row: PatientRowRecord): string;
  /** Takes removed patients out. */
  drop(rows: readonly PatientRowRecord[]): void;
  _refreshPtList(): void;
}

/** The choice of rows, and what is done to the chosen: removal and sign-out. */
export class PatientSelection {
  /** Whether the rows show their boxes. */
  isOpen = false;

  constructor(private readonly _owner: SelectionOwner) {}

  open(): void {
    this._offerBoxes(true);
    this._owner.parent.mediator.broadcast('OpenLeftActionMenu', [false]);
    this.count();
  }

  close(): void {
    this.end();
    this._owner.parent.mediator.broadcast('OpenLeftActionMenu', [true]);
  }

  /** Puts the boxes away and forgets the choice, without telling the header and the footer. */
  end(): void {
    this._offerBoxes(false);
    this.selectAll(false);
  }

  selectAll(selected: boolean): void {
    for (const row of this._owner.rows.shown) row.select(selected && !row.ptData.select_disabled);
    this.count();
  }

  /** Tells how many of the rows on screen are selected. */
  count(): void {
    const shown = this._owner.listed.filter(row => !row.filtered);
    const counts: [number, number] = [shown.filter(row => row.selected).length, shown.length];
    this._owner.parent.mediator.broadcast('CountTotalNumberOfSelectedPatients', counts);
  }

  askToRemove(row: PatientRowRecord): void {
    row.selected = true;
    this._owner.parent.mediator.broadcast('RequestToRemovePatients');
  }

  confirmRemoval(): void {
    const { parent, tasks } = this._owner;
    const rows = this._chosen(
      'If you wish to remove patients from the team list, please select them using the checkboxes on the left-hand column.',
    );
    if (!rows || !tasks.areSaved(rows)) {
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
    const { parent, page, providers } = this._owner;
    const rows = this._chosen('If you wish to sign patients out, please select them first.');
    if (!rows) return;
    this.close();
    const receiver = signOutProvider(provider, providers);
    const outcome = await parent.coverWhile(signOutPatients(parent, rows, role, receiver), page);
    this._selectAgain(outcome.failed);
    tellSignOut(parent, role, receiver, outcome, row => this._nameOf(row));
    if (outcome.done.length > 0) this._owner._refreshPtList();
  }

  private async _remove(rows: readonly PatientRowRecord[], dialog: HTMLElement): Promise<void> {
    const { parent } = this._owner;
    const failed = await parent.coverWhile(removePatients(parent, rows), dialog);
    const names = failed.map(row => this._nameOf(row));
    this._owner.drop(rows.filter(row => !failed.includes(row)));
    if (failed.length === 0) parent.mediator.broadcast('CloseRemovePatient');
    parent.closePage(dialog);
    if (failed.length === 0) return;
    this._selectAgain(failed);
    parent.reportFailure(`${failed.length} of ${rows.length} failed`, {
      component: 'DMPatientList',
      method: '_removeSelectedPatients',
    });
    tellUndone(parent, {
      title: 'Remove Patients',
      failure: 'Failed to remove patients.',
      advice: 'They may still be on the list:',
      names,
    });
  }

  /** Those whose removal or sign-out has failed, for another try. */
  private _selectAgain(rows: readonly PatientRowRecord[]): void {
    if (rows.length === 0) return;
    selectAgain(this._owner.listed, rows);
    for (const row of this._owner.rows.shown) row.select(row.ptData.selected === true);
    if (selectedRows(this._owner.listed).length > 0) this.open();
  }

  private _nameOf(row: PatientRowRecord): string {
    const team = this._owner.teamLabel(row);
    return team ? `${row.patient_name} (${team})` : row.patient_name;
  }

  private _offerBoxes(isOffered: boolean): void {
    this.isOpen = isOffered;
    this._owner.rows.offerSelection(isOffered);
  }

  /** The rows to act on; nothing, and a notice, when there are none or when their team lets only its members do it. */
  private _chosen(advice: string): PatientRowRecord[] | null {
    const { parent, listed, teams } = this._owner;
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
