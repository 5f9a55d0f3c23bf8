import type { AnyComponent } from '../framework';
import { screenClass } from '../start';

/** Opens a patient's chart, on behalf of a screen that knows the encounter. */
export function openChart(owner: AnyComponent, encntr_id: number, person_id?: number | null): void {
  const OpenHandoffUtility = screenClass('DMOpenHandoffUtility');
  const opener = new OpenHandoffUtility(owner.parent, { encntr_id, person_id });
  owner.registerChild(opener, 'open-handoff-utility');
  void opener.openHandoffPage();
}
