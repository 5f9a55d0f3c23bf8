import type { Notice } from '../app/MediatorEvents';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** Asks the chart that shows this task list to read it again. */
    ReloadTasksList: Notice<[list: { person_id: number; service_cd: number; team_id: number }]>;
  }
}
