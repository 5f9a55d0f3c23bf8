import type { Notice } from '../app/MediatorEvents';
import type { RowIdentity } from '../patients/records';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** Asks the chart on screen to go on to another row of its list. */
    SetHandoffPatient: Notice<[row: RowIdentity]>;
  }
}
