import type { Notice } from '../app/MediatorEvents';
import type { RowIdentity } from '../records/records';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** Asks the chart on screen to go on to another row of its list. */
    SetHandoffPatient: Notice<[row: RowIdentity]>;
    /** A task has been added to this list from elsewhere. */
    ReloadTasksList: Notice<[list: { person_id: number; service_cd: number; team_id: number }]>;
  }
}
