import { part } from '../app/pages/part';
import { renderTemplate } from '../framework';
import { nameParts, rowKey } from '../records/records';
import { bells } from '../records/rowDisplay';
import { _convertAsciiToChar } from '../records/storedText';
import { taskBell, taskTime } from '../records/tasks';
import template from './DMPatientTaskListItem.html?raw';
import type { TaskListEntry } from './taskEntries';

/** One line of the Task List view. */
export class DMPatientTaskListItem {
  readonly element: HTMLElement;
  private readonly _box: HTMLInputElement;
  private readonly _spinner: HTMLElement;

  constructor(
    readonly entry: TaskListEntry,
    isTicked: boolean,
    /** Named where the patient stands on the list more than once. */
    team: string,
    /** The lines of the view before, by their keys. */
    former?: ReadonlyMap<string, DMPatientTaskListItem>,
  ) {
    const element = renderTemplate(template, this._buildDataOptionsTpl(team)).toElement();
    const known = former?.get(this.key)?.element;
    // Of one that stays the browser knows the height also out of sight: nothing below it moves.
    this.element = known?.isEqualNode(element) ? known : element;
    this._box = part(this.element, 'input', HTMLInputElement);
    this.tick(isTicked || entry.complete_ind === 1);
    this._spinner = part(this.element, '.ui-spinner', HTMLElement);
  }

  /** Names it, also in a list that was drawn later. */
  get key(): string {
    const { patient, task_id } = this.entry;
    return `${rowKey(patient)} ${task_id}`;
  }

  get isFollowup(): boolean {
    return this.entry.overnight_followup !== undefined;
  }

  tick(ticked: boolean): void {
    this._box.checked = ticked;
  }

  /** While its change is on the way the box can't be changed again; it stands as before when that fails. */
  async waitFor(change: Promise<boolean>): Promise<void> {
    this._showWaiting(true);
    if (await change) return;
    this.tick(false);
    this._showWaiting(false);
  }

  private _showWaiting(waiting: boolean): void {
    this._box.disabled = waiting;
    this._box.hidden = waiting;
    this._spinner.hidden = !waiting;
  }

  _buildDataOptionsTpl(team: string) {
    const { entry } = this;
    const { last, first } = nameParts(entry.patient_name);
    const urgency = taskBell(entry);
    const name = first ? `${last}, ${first}` : last;
    return {
      is_overnight_followup: this.isFollowup,
      is_stored: entry.complete_ind === 1,
      task_id: entry.task_id,
      name,
      whose: [name, team].filter(Boolean).join(', '),
      place: [entry.unit + (entry.bed && ` Bed ${entry.bed}`), entry.location, team]
        .filter(Boolean)
        .join(' · '),
      descr: _convertAsciiToChar(entry.descr),
      bell: urgency && bells[urgency],
      day_night: !this.isFollowup && taskTime(entry.day_night_ind),
    };
  }
}
