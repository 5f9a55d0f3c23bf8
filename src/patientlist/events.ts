import type { Notice } from '../app/MediatorEvents';
import type {
  PatientListProviderRecord,
  PatientRoleRecord,
  PatientRowRecord,
  TeamInfoRecord,
} from '../records/records';
import type { OptionMenuConfig } from './options';
import type { PatientSortKey, SortDirection } from './sorting';
import type { TaskListEntry, TaskSortKey } from './taskEntries';
import type { ListView } from './views';

/** What the page's header says about the patients on screen. */
export interface PatientListNotes {
  /** They are being loaded again. */
  is_loading: boolean;
  /** The time at which they were loaded, where that has failed since; otherwise empty. */
  outdated_since: string;
  /** The names of patients who have left the list with ticked tasks that are not saved. */
  stray_ticks: string;
}

// Lists and records travel as copies, which the receiver may change.
declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    // Asked of the list; empty before it has loaded.
    GetPatientList: { args: []; answer: PatientRowRecord[] };
    GetTeamInfo: { args: []; answer: TeamInfoRecord[] };
    /** Whether tasks are ticked and not yet saved. */
    HasPendingChanges: { args: []; answer: boolean };

    // Told by the list.
    PtListLoaded: Notice<[patients: PatientRowRecord[]]>;
    TeamInfoLoaded: Notice<[teams: TeamInfoRecord[]]>;
    PtListFailed: Notice;
    PtListNoted: Notice<[notes: PatientListNotes]>;
    /** Not for an empty list. */
    PtListRendered: Notice<[patients: PatientRowRecord[], list: HTMLElement, view: ListView | null]>;
    /** The list has been drawn and holds nobody. */
    PtListEmptied: Notice;
    PtTaskListRendered: Notice<[tasks: TaskListEntry[]]>;
    /** Of patients and of tasks. */
    TaskListSortUpdated: Notice<[key: PatientSortKey | TaskSortKey, direction: SortDirection]>;
    /** Whether tasks are ticked and not yet saved. */
    UpdatePatientItemTask: Notice<[pending: boolean]>;
    /** False opens the rows' selection boxes. */
    OpenLeftActionMenu: Notice<[hidden: boolean]>;
    CountTotalNumberOfSelectedPatients: Notice<[selected: number, shown: number]>;
    CloseRemovePatient: Notice;

    // Asked by the header, the footer and the options.
    PatientListViewUpdated: Notice<[view: ListView]>;
    OptionMenuConfigUpdated: Notice<[options: OptionMenuConfig]>;
    NewPtListFilter: Notice<[text: string]>;
    /** 0 all, 1 gray, 2 green, 3 red, 4 blue */
    UpdatePtListDischargeFilter: Notice<[filter: number]>;
    OpenSortListPopup: Notice;
    ChangeSelectedPatients: Notice<[selected: boolean]>;
    TaskListFilter: Notice<[text: string]>;
    /** 3 all, 2 day, 1 night, 0 not set */
    ShowFilterTasksUpdated: Notice<[filter: number]>;
    OpenSortTaskListPopup: Notice;
    SortTaskList: Notice<[key: TaskSortKey, direction: SortDirection]>;
    RequestToReloadPatients: Notice;
    RequestToSaveChanges: Notice;
    RequestToDiscardChanges: Notice;
    RequestToRemovePatients: Notice;
    CloseLeftActionMenu: Notice;
    /** The selected patients' role goes to this provider; `person_id` 0 leaves it to nobody. */
    HandoffSelectedPatients: Notice<
      [role: PatientRoleRecord, provider: Pick<PatientListProviderRecord, 'person_id' | 'full_name'>]
    >;
    CloseProviderSignout: Notice;

    // Told by charts, entry pages and dialogs.
    PatientAdded: Notice;
    DischargePlanItemUpdate: Notice;
    TaskListUpdate: Notice<[personId: number]>;
    /** Offered to the screens of sites; none of ours tells it. */
    TaskCompletedFromTaskView: Notice<[patient: PatientRowRecord, taskId: number]>;
    /** With the element that was ticked: a chart may have other boxes. Absent when it is the patient list's own. */
    OvernightFollowupUpdated: Notice<[personId: number, checked: 0 | 1, elementTypeId?: number]>;
    /** An empty level: none has been set. */
    ChangeAcuityInd: Notice<
      [level: number | '', personId: number, teamId: number | '', subTeamId: number | '']
    >;
    /** From the inbox; `important` is 1 while critical results are unread. */
    NewUnreadItemsCount: Notice<[unread: number, important: number]>;
  }
}
