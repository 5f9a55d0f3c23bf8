import type { Notice } from '../app/MediatorEvents';
import type { NavFilter } from '../app/navFilter';
import type { AvailabilityStatus } from '../app/session/sessionResources';
import type { PatientRowRecord } from '../records/records';
import type { RoleFilters } from './records';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** A choice of teams was saved, or the user's rights have changed: the preferences are read again. */
    SetTeamFilter: Notice;
    /** The preferences have been read again. */
    UserPrefsUpdated: Notice;
    /** The user has joined the secured teams on the list. */
    UserJoinTeam: Notice;
    /** Whether the team selectors are being loaded again, which keeps the list out of use. */
    NavPanelReload: Notice<[disabled: boolean]>;
    /** The patients of the last load, before any role filter, and the new choice of roles. */
    NavPanelRoleFilterSelected: Notice<[patients: PatientRowRecord[], filters: RoleFilters]>;
    /** Asks for the saved choice of teams. */
    GetTeamSelections: { args: []; answer: NavFilter };
    AvailabilityStatusChanged: Notice<[status: AvailabilityStatus]>;
    OpenPatientList: Notice;
    OpenInbox: Notice;
  }
}
