import type { DAXELMobile } from '../app/DAXELMobile';
import { isSameRecord } from '../records/records';
import type { PatientListNotes } from './events';

/** Has the page's header say what is to be known of the patients on screen. */
export class ListNotes {
  private _notes: PatientListNotes = { is_loading: false, outdated_since: '', stray_ticks: '' };

  constructor(private readonly _app: Pick<DAXELMobile, 'mediator'>) {}

  set(notes: Partial<PatientListNotes>): void {
    const next = { ...this._notes, ...notes };
    if (isSameRecord(next, this._notes)) return;
    this._notes = next;
    this._app.mediator.broadcast('PtListNoted', [{ ...next }]);
  }
}
