import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { insist } from '../app/requests/insist';
import { Entry } from '../app/requests/journal';
import { isOn, textOf } from '../app/requests/reading';
import { tellUndone } from '../app/requests/store';
import { breaksLines, keepAngles } from '../app/text/keepAngles';
import { tellDropped } from '../chart/tellDropped';
import { ComponentBase, type ComponentDefaults, loadingPageOf, type Resolve } from '../framework';
import { normalcyOf } from '../results/clinicalEvents';
import { withNormalcy } from '../results/normalcyMark';
import { type Markup, markup, onActions, sanitise } from '../ui';
import './DMInboxMesageCenterEventResult.css';
import template from './DMInboxMesageCenterEventResult.html?raw';
import { confirmEndorsement, endorseResults, type ResultToEndorse } from './endorseResults';
import { changeResults } from './folderActions';
import { type ItemResult, itemResults, withWarning } from './itemResults';
import type { Named } from './named';
import { remarkOn, whenNoteIsThere, whyUnreadable } from './noteReading';
import { noteText, plainText } from './noteText';
import { isPending, type MessageCenterItem } from './records';
import { showPatient } from './showPatient';

/** What the page is opened with. */
type ResultItem = Pick<
  MessageCenterItem,
  | 'task_id'
  | 'notification_uid'
  | 'task_status'
  | 'event_document_ind'
  | 'person_id'
  | 'encntr_class'
  | 'person_name'
> & {
  folder?: string;
  encntr_id: number;
  /** Those that wait to be endorsed. */
  events: { event_id: number }[];
};

interface EventResultPageData extends ResultItem {
  event_disp: string;
  /** Of a single document, as the server sent it; null: it never came. */
  note: string | null;
  /** Pictures of the note have not come. */
  lacks_pictures: boolean;
  /** The note can be read: nobody endorses what they could not see. */
  is_note_there: boolean;
  /** Of all others. */
  rows: ResultRow[];
  /** How many results the server has not sent. */
  missing: number;
  /** Ids of the events whose boxes are ticked. */
  select_rows: number[];
  /** As it is typed. It goes once it has been stored with a result. */
  comments: string;
  /** Until the server has answered. */
  is_endorsing: boolean;
  /** The answer to who has opened the page: turned round when some have been endorsed. */
  is_any_event_endorsed: boolean;
}

interface ResultRow extends Pick<ItemResult, 'event_id' | 'name' | 'subject'> {
  value: Markup;
  /** Beside its date it would stand in a narrow column. */
  is_long: boolean;
  date: string;
}

const defaults: ComponentDefaults<DMInboxMesageCenterEventResult> = {
  templates: { k7r_tpl_inbox_message_center_event_results: template },
  initList: [{ method: '_checkDataToRetrieve', preventRender: true }],
  uiBindings: {
    rows: true,
    lacks_pictures: ['.k7r-dm-note-state'],
    is_note_there: ['.k7r-dm-event-results-actions'],
    select_rows: ['.k7r-dm-event-results-actions'],
    is_endorsing: ['.k7r-dm-event-results-actions'],
  },
  data: {
    event_disp: '',
    note: null,
    lacks_pictures: false,
    is_note_there: false,
    rows: [],
    missing: 0,
    select_rows: [],
    comments: '',
    is_endorsing: false,
    is_any_event_endorsed: false,
  },
};

/** Results that have been sent to the user, to read and to endorse: a document, or a table of values. */
export class DMInboxMesageCenterEventResult extends ComponentBase<EventResultPageData> {
  private _note: Markup | undefined;
  private readonly _comment = new Entry('Comment on a result', this._data.encntr_id);
  private _storedComment = '';

  constructor(parent: DAXELMobile, item: ResultItem) {
    super('DMInboxMesageCenterEventResult', defaults, parent, { ...item });
    showPatient(this, item);
    this.init();
  }

  /** A lock of the app would forget what has been typed. */
  get draft(): Entry | undefined {
    return this._hasComment ? this._comment : undefined;
  }

  /** What has been shown counts as opened. */
  async _checkDataToRetrieve(resolve: Resolve): Promise<void> {
    const hasCome = this._isDocument
      ? await this._fetchResultDocumentNote()
      : await this._fetchClinicalEventResults();
    if (!hasCome) {
      this.parent.closePage(this.jqDom);
      return;
    }
    resolve();
    const { note, rows } = this._data;
    const isShown = this._isDocument ? !whyUnreadable(note) : rows.length > 0;
    if (isShown && isPending(this._data)) await this._markItemAsOpened();
  }

  protected override _renderLoading(): HTMLElement {
    return loadingPageOf(this._data.person_name);
  }

  protected override _render(): HTMLElement {
    const { _data: data } = this;
    const page = this.renderTemplate('k7r_tpl_inbox_message_center_event_results', {
      ...data,
      rows: data.rows.map(row => ({ ...row, is_ticked: data.select_rows.includes(row.event_id) })),
      document: this._isDocument && {
        event_id: data.events[0]?.event_id,
        note: this._note,
        remark: remarkOn(data.note, data.lacks_pictures),
      },
      is_disabled: data.is_endorsing || this._chosen.length === 0,
    });
    this.parent._jqmEnhance(page);
    onActions(page, {
      back: () => this.parent.closePage(this.jqDom),
      endorse: () => void this._endorseEvents(),
    });
    page.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLInputElement) this._tick(target);
    });
    part(page, '[name="comments"]', HTMLTextAreaElement).addEventListener('input', ({ target }) => {
      if (!(target instanceof HTMLTextAreaElement)) return;
      this._data.comments = target.value;
      if (this._hasComment) this._comment.begin();
      else this._comment.strike();
    });
    return page;
  }

  protected override async _afterInDocument(): Promise<void> {
    if (!this._isDocument) return;
    const { isReadable, lacksPictures } = await whenNoteIsThere(this, this._data.note);
    this.data.lacks_pictures = lacksPictures;
    this.data.is_note_there = isReadable;
  }

  /** It is stored with a result alone: who goes back without endorsing one reads what is lost. */
  protected override _destroy(): void {
    const { parent, _data: data } = this;
    if (!this._hasComment || data.is_endorsing || parent.session.ended) return;
    this._comment.strike();
    tellDropped(parent, data.person_name, `the comment "${data.comments}"`);
  }

  private get _hasComment(): boolean {
    const { comments } = this._data;
    return comments.trim() !== '' && comments !== this._storedComment;
  }

  private get _isDocument(): boolean {
    return isOn(this._data.event_document_ind);
  }

  private async _fetchResultDocumentNote(): Promise<boolean> {
    const event_id = this._data.events[0]?.event_id ?? 0;
    const reply = await insist(this, '_fetchResultDocumentNote', '/pt_data/document/get', { event_id });
    if (!reply) return false;
    this.data.event_disp = textOf(reply.event_disp);
    if (typeof reply.note !== 'string') return true;
    this._note = noteText(reply.note);
    this.data.note = reply.note;
    return true;
  }

  private async _fetchClinicalEventResults(): Promise<boolean> {
    const { person_id, events } = this._data;
    const request = { person_id, event_ids: events };
    const reply = await insist(this, '_fetchClinicalEventResults', '/pt_data/clinical_event/get', request);
    if (!reply) return false;
    const rows = itemResults(reply.events, events).map(found => this._rowOf(found));
    this.data.missing = events.filter(({ event_id }) => !rows.some(row => row.event_id === event_id)).length;
    this.data.rows = rows;
    return true;
  }

  private _rowOf(found: ItemResult): ResultRow {
    const { event, result, event_id, name } = found;
    const { result_units_display: units } = result;
    const result_val = result.result_val.trim(); // a line break at its end would part it from its sign
    const text = sanitise(keepAngles(result_val), { strict: true });
    // Where tags end the lines, those between them would be empty ones.
    const value = breaksLines(result_val) ? text : markup`<span style="white-space: normal">${text}</span>`;
    return {
      event_id,
      name: units ? `${name} (${units})` : name,
      subject: withWarning(found),
      value: withNormalcy(value, normalcyOf(result, event)),
      is_long: /\S{11}|.{17}/s.test(plainText(result_val)),
      date: this.parent.daxelMobileUtilities._parseAndFormatDateContent(result.event_end_date),
    };
  }

  private async _markItemAsOpened(): Promise<void> {
    const { event_disp: subject, notification_uid, events } = this._data;
    const item = { ...this._patient, subject, notification_uid, events };
    const [outcome] = await changeResults(this, [item], 'OPENED');
    if (outcome?.outcome === 'done') this.data.task_status = 'Opened';
  }

  private _tick(box: HTMLInputElement): void {
    const boxes = [...this.jqDom.querySelectorAll<HTMLInputElement>('[name="event"]')];
    const all = this.jqDom.querySelector<HTMLInputElement>('[name="all"]');
    if (box === all) for (const other of boxes) other.checked = box.checked;
    else if (all) all.checked = boxes.every(({ checked }) => checked);
    this.data.select_rows = boxes.filter(({ checked }) => checked).map(({ value }) => Number(value));
  }

  /** What will be endorsed: the boxes tell, and a document has none. */
  private get _chosen(): ResultToEndorse[] {
    const { events, is_note_there, rows, select_rows, event_disp } = this._data;
    const chosen = this._isDocument
      ? events.slice(0, Number(is_note_there)).map(({ event_id }) => ({ event_id, subject: event_disp }))
      : rows
          .filter(({ event_id }) => select_rows.includes(event_id))
          .map(({ event_id, subject }) => ({ event_id, subject }));
    return chosen.map(result => ({ ...result, ...this._patient }));
  }

  private get _patient(): Omit<Named, 'subject'> {
    const { person_name: patient_name, encntr_id: encounter_id, folder } = this._data;
    return { patient_name, encounter_id, folder };
  }

  private async _endorseEvents(): Promise<void> {
    const { parent, _chosen: items, jqDom: page } = this;
    const isConfirmed = await confirmEndorsement(parent, items);
    if (!isConfirmed || this._data.is_endorsing) return;

    const { comments, task_id } = this._data;
    this.data.is_endorsing = true;
    const outcomes = await parent.coverWhile(endorseResults(this, task_id, items, comments), page);
    this.data.is_endorsing = false;
    if (outcomes.some(({ outcome }) => outcome === 'done')) {
      this._storedComment = comments;
      this._comment.strike();
    }
    this._take(outcomes);
  }

  /** What is done leaves the table; the rest waits for another try, ticked and with its comment. */
  private _take(outcomes: Awaited<ReturnType<typeof endorseResults>>): void {
    const { parent } = this;
    const done = outcomes.filter(({ outcome }) => outcome === 'done');
    const undone = outcomes.filter(({ outcome }) => outcome !== 'done');
    const rows = this._data.rows.filter(row => !done.some(({ event_id }) => event_id === row.event_id));
    if (undone.length > 0) {
      const partly = `${done.length} out of ${outcomes.length} event results were endorsed correctly and the remaining failed.`;
      const failed = done.length > 0 ? partly : 'Failed endorsement.';
      const isLeft = this.signal.aborted;
      const comment = isLeft && this._hasComment ? ` Your comment was: "${this._data.comments}"` : '';
      tellUndone(parent, failed + comment, undone, true, isLeft);
      if (isLeft) void this._comment.tell();
    } else {
      const text =
        rows.length + this._data.missing > 0
          ? `${done.length} out of ${outcomes.length} results were endorsed.`
          : 'All event results were endorsed correctly.';
      parent.showNotification(markup`<p><b><big>Endorsed results.</big></b></p><p>${text}</p>`, {
        type: 'success',
      });
    }
    if (done.length === 0) return;
    this.data.select_rows = undone.map(({ event_id }) => event_id);
    if (undone.length === 0) this._data.comments = '';
    this.data.rows = rows;
    this.data.is_any_event_endorsed = !this._data.is_any_event_endorsed;
    if (undone.length === 0 && rows.length === 0) parent.closePage(this.jqDom);
  }
}
