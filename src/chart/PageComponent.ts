import type { ComponentBase } from '../framework';
import type { ComponentDefinition } from './resources';

/** Whose chart it is, for which service and team. */
export interface ChartPlace {
  person_id: number;
  encntr_id: number;
  service_cd: number;
  team_id: number | '';
}

/** What the chart's page gives every component of its layout. */
export interface PageComponentPlace extends ChartPlace {
  sub_team_id: number | '';
  page_id: number;
  comp_def: ComponentDefinition;
  /** The site lets only the team's members write, and the user is none. */
  is_read_only?: boolean;
}

/** The page watches both flags. Each component starts them as false. */
export interface PageComponentData extends PageComponentPlace {
  /** What it shows could not be loaded. */
  api_error: boolean;
  /** There is something to save. */
  unsaved_changes: boolean;
}

/**
 * A component of a patient's chart. It loads when it is made, whether it is shown or not, and completes its own start
 * when that fails. It may be taken off the screen and come back; it is over with `destroy()`.
 */
export interface DMHandoffPageComponent extends ComponentBase<PageComponentData> {
  /** Resolves when everything is stored, at once when there is nothing to save; rejects when the update has failed. */
  save?(): Promise<void>;
  discard?(): void;
  /** The chart tries again: so does a component that tells by itself what it could not load. */
  retry?(): void;
  /** What others have written where the user writes, too, has not come into sight: the next save stops for it again. */
  tellAgain?(): void;
  /** After a save or discard, whose button is gone. */
  takeFocus?(): void;
}

export const pageComponentFlags = { api_error: false, unsaved_changes: false };

/** The ids as most requests take them: 0 for no team. */
export function chartOf({ person_id, encntr_id, service_cd, team_id }: ChartPlace) {
  return { person_id, encntr_id, service_cd, team_id: team_id || 0 };
}
