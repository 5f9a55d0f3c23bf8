import { isOn } from '../app/reading';
import type {
  PatientListProviderRecord,
  PatientRoleRecord,
  PatientRowRecord,
  RowIdentity,
} from '../patients/records';
import { markup } from '../ui';
import { removePatients, signOutPatients } from './changePatients';
import type { DMPatientList } from './DMPatientList';
import { removalDialog } from './removalDialog';
import { notMemberNotice, readOnlyTeamsOf, selectAgain, selectedRows, signOutProvider } from './selection';
import { tellSignOut } from './tellSignOut';

/** The choice of rows, and what is done to the chosen: removal and sign-out. */
export class PatientSelection {
  /** Rows that could not be removed or signed out: they are selected again in the list loaded next. */
  private _failed: readonly RowIdentity[] = [];

  constructor(private readonly _list: DMPatientList) {}

  /** Whether the rows show their boxes. */
  get isOpen(): boolean {
    return !this._list._data.hide_action_menu_left;
  }

  open(): void {
    this._offerBoxes(true);
    this._list.parent.mediator.broadcast('OpenLeftActionMenu', [false]);
    this.count();
  }

  close(): void {
    this.end();
    this._list.parent.mediator.broadcast('OpenLeftActionMenu', [true]);
  }

  /** Puts the boxes away and forgets the choice, without telling the header and the footer. */
  end(): void {
    this._offerBoxes(false);
    this.selectAll(false);
  }

  selectAll(selected: boolean): void {
    for (const row of this._list.rows.shown) row.select(selected && !row.ptData.select_disabled);
    this.count();
  }

  /** Tells how many of the rows on screen are selected. */
  count(): void {
    const shown = (this._list._data.patient_list ?? []).filter(row => !row.filtered);
    const counts: [number, number] = [shown.filter(row => row.selected).length, shown.length];
    this._list.parent.mediator.broadcast('CountTotalNumberOfSelectedPatients', counts);
  }

  /** In newly loaded patients selects those again whose removal or sign-out has failed. */
  loaded(patients: readonly PatientRowRecord[]): void {
    selectAgain(patients, this._failed);
    if (patients.some(row => row.selected)) this.open();
    else if (this.isOpen) this.count();
    this._failed = [];
  }

  askToRemove(row: PatientRowRecord): void {
    row.selected = true;
    this._list.parent.mediator.broadcast('RequestToRemovePatients');
  }

  confirmRemoval(): void {
    const { parent, tasks } = this._list;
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
    const { parent, _data } = this._list;
    // The footer ends the selection a moment after this event; what fails is selected again after that.
    const selectionEnded = new Promise<void>(resolve => parent.session.after(200, resolve));
    const rows = this._chosen('If you wish to sign patients out, please select them first.');
    if (rows) {
      const receiver = signOutProvider(provider, _data.provider_list ?? []);
      this._failed = await signOutPatients(parent, rows, role, receiver);
      tellSignOut(parent, role, receiver, rows, this._failed);
      await selectionEnded;
      this._list._refreshPtList();
    }
    // The pages on which the provider was chosen have covered the list.
    this._list.uncover();
  }

  private async _remove(rows: readonly PatientRowRecord[], dialog: HTMLElement): Promise<void> {
    const { parent } = this._list;
    const uncover = parent.showLoad(dialog);
    this._failed = await removePatients(parent, rows);
    uncover();
    if (this._failed.length === 0) {
      this._list.drop(rows);
      parent.mediator.broadcast('CloseRemovePatient');
    }
    parent.closePage(dialog);
    if (this._failed.length === 0) return;
    parent.reportFailure(`${this._failed.length} of ${rows.length} failed`, {
      component: 'DMPatientList',
      method: '_removeSelectedPatients',
      action: 'remove patients',
    });
    this._list._refreshPtList();
  }

  private _offerBoxes(isOffered: boolean): void {
    this._list.data.hide_action_menu_left = !isOffered;
    this._list.rows.offerSelection(isOffered);
  }

  /** The rows to act on; nothing, and a notice, when there are none or when their team lets only its members do it. */
  private _chosen(advice: string): PatientRowRecord[] | null {
    const { parent, _data } = this._list;
    const rows = selectedRows(_data.patient_list ?? []);
    const closed = readOnlyTeamsOf(rows, _data.team_info ?? [], isOn(parent.userPrefs.team_read_only_sec));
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
