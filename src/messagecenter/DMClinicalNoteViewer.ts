import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask, tryAsk } from '../app/requests/ask';
import { isOn, listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import {
  ComponentBase,
  type ComponentDefaults,
  type ComponentOptions,
  loadingPageOf,
  type Resolve,
} from '../framework';
import type { DMHandoffBanner } from '../handoff/DMHandoffBanner';
import { type Markup, markup, onActions, onTap } from '../ui';
import './DMClinicalNoteViewer.css';
import template from './DMClinicalNoteViewer.html?raw';
import { labelOf, refreshAfter } from './named';
import { remarkOn, whenNoteIsThere, whyUnreadable } from './noteReading';
import { noteText } from './noteText';
import type { EndorseAction } from './resources';
import { showPatient } from './showPatient';

export interface ClinicalNoteViewerData {
  event_id: number | string;
  person_id: number;
  encntr_id: number;
  encntr_class: string | null;
  /** Shows until the health record has answered. */
  person_name?: string;
  /** "CRITICAL_RESULT" offers to acknowledge or reject; "FOLDER_RESULT" is a document of the message center. */
  reminder_class: string | null;
  subscribe_id: number | null;
  /** Without buttons to sign or review it. */
  read_only_note: boolean;
  /** Both: an older result has come once more, changed, at `note_modified_dt_tm`, which is shown as it is. */
  resent: boolean | number;
  modified: boolean | number;
  note_modified_dt_tm: string | null;

  event_title_text: string | null;
  event_disp: string | null;
  result_dt_tm: string | null;
  /** Markup, as the server sent it; null until then, and when that has failed. */
  note: string | null;
  endorse_actions: EndorseAction[] | null;

  /** Pictures of the note have not come. */
  lacks_pictures: boolean;
  /** Until the note has been read to its end. */
  actions_disabled: boolean;
  /** Until the server has answered, also for who goes on without waiting. */
  is_acting: boolean;
  /** For screens of sites. Each flag is turned round when its action has been chosen or done. */
  folder_action_selected: string | null;
  is_folder_action_selected: boolean;
  critical_action_selected: CriticalAction | null;
  is_critical_action_selected: boolean;
}

type CriticalAction = 'ACKNOWLEDGE' | 'REJECT';

/** What the user has done with the document. */
interface Endorsed {
  /** "SIGN", "REVIEW", "SIGN/REVIEW" */
  action: string;
  /** Nothing else is asked of them. */
  isLast: boolean;
}

const defaults: ComponentDefaults<DMClinicalNoteViewer> = {
  templates: { k7r_tpl_dm_clinical_note_viewer_page: template },
  initList: [{ method: '_fetchNote', preventRender: true }],
  uiBindings: {
    lacks_pictures: ['.k7r-dm-note-state'],
    actions_disabled: ['.k7r-dm-note-actions'],
    is_acting: ['.k7r-dm-note-actions'],
  },
  data: {
    encntr_class: null,
    reminder_class: null,
    subscribe_id: null,
    read_only_note: false,
    resent: false,
    modified: false,
    note_modified_dt_tm: null,
    event_title_text: null,
    event_disp: null,
    result_dt_tm: null,
    note: null,
    endorse_actions: null,
    lacks_pictures: false,
    actions_disabled: true,
    is_acting: false,
    folder_action_selected: null,
    is_folder_action_selected: false,
    critical_action_selected: null,
    is_critical_action_selected: false,
  },
};

const readActions = listOf(
  recordReader<EndorseAction>({ prsnl_id: numberOf, display: textOf, action: textOf }),
);

const icons: Partial<Record<string, string>> = { Review: 'eye', Sign: 'sign' };

/** A document or report of a patient, to read and, once read to its end, to sign or review. */
export class DMClinicalNoteViewer extends ComponentBase<ClinicalNoteViewerData> {
  private _note: Markup | undefined;
  private readonly _banner: DMHandoffBanner;
  private _answer: ((endorsed: Endorsed) => void) | undefined;
  private _choose: ((action: CriticalAction) => void) | undefined;

  /** Resolves when the hospital has stored it, also when the page has been left by then. */
  readonly endorsed = new Promise<Endorsed>(resolve => {
    this._answer = resolve;
  });

  constructor(
    parent: DAXELMobile,
    data: Partial<ClinicalNoteViewerData> &
      Pick<ClinicalNoteViewerData, 'event_id' | 'person_id' | 'encntr_id'>,
    options?: ComponentOptions | null,
  ) {
    super('DMClinicalNoteViewer', defaults, parent, data, options);
    const { person_id, encntr_id, encntr_class, person_name = '' } = data;
    this._banner = showPatient(this, { person_id, encntr_id, encntr_class, person_name });
    this.init();
  }

  /** What the user taps next of a critical result's buttons. The page stays open. */
  criticalAction(): Promise<CriticalAction> {
    return new Promise(resolve => {
      this._choose = resolve;
    });
  }

  async _fetchNote(resolve: Resolve): Promise<void> {
    const event_id = Number.parseInt(String(this._data.event_id), 10);
    const reply = await tryAsk(this, '_fetchNote', '/pt_data/document/get', { event_id });
    if (typeof reply?.note === 'string') {
      this._note = noteText(reply.note);
      Object.assign(this.data, {
        event_title_text: textOf(reply.event_title_text),
        event_disp: textOf(reply.event_disp),
        result_dt_tm: textOf(reply.result_dt_tm),
        endorse_actions: readActions(reply.endorse_actions),
        note: reply.note,
      });
    }
    resolve();
  }

  protected override _renderLoading(): HTMLElement {
    return loadingPageOf(this._data.person_name);
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_clinical_note_viewer_page', this._buildDataOptionsTpl());
    this._setupEvents(page);
    return page;
  }

  _setupEvents(page: HTMLElement): void {
    onActions(page, {
      back: () => this.parent.goBack(),
      acknowledge: () => this._chooseCritical('ACKNOWLEDGE'),
      reject: () => this._chooseCritical('REJECT'),
    });
    onTap(page, (_tap, { dataset }) => this._performActionOnDocument([dataset.endorse ?? '']), {
      on: '[data-endorse]',
    });
  }

  _buildDataOptionsTpl() {
    const { note, actions_disabled, is_acting, reminder_class, ...data } = this._data;
    const actions = this._ownActions().map(action => ({ ...action, icon: icons[action.display] }));
    const offers_actions = actions.length > 0 && !data.read_only_note && !whyUnreadable(note);
    const is_critical = reminder_class === 'CRITICAL_RESULT';
    return {
      event_disp: data.event_disp || 'Clinical Note',
      is_modified: isOn(data.resent) && isOn(data.modified),
      note_modified_dt_tm: data.note_modified_dt_tm,
      note: this._note,
      remark: remarkOn(note, data.lacks_pictures),
      id_label:
        reminder_class === 'FOLDER_RESULT'
          ? `Event Id: ${data.event_id}`
          : `Subscribe Id: ${data.subscribe_id ?? ''}`,
      actions,
      offers_actions,
      is_unread: actions_disabled,
      is_locked: actions_disabled || is_acting,
      is_critical,
      has_footer: offers_actions || is_critical,
    };
  }

  protected override async _afterInDocument(): Promise<void> {
    // A scanned page has no height before it is there: its end would be in sight.
    const { isReadable, lacksPictures } = await whenNoteIsThere(this, this._data.note);
    this.data.lacks_pictures = lacksPictures;
    if (isReadable) this.timeout(() => this._watchEnd(), 300);
  }

  /** Those who only scroll past the end have read it too: nobody can tell. */
  private _watchEnd(): void {
    const end = this.jqDom.querySelector('.k7r-dm-note-id');
    const footer = this.jqDom.querySelector('.k7r-dm-note-footer');
    if (!end) return;
    const found = new AbortController();
    const look = () => {
      const { bottom, height } = end.getBoundingClientRect();
      const lowest = footer?.getBoundingClientRect().top ?? innerHeight;
      if (height === 0 || bottom > lowest + 20) return; // on another page, or still beneath the footer
      found.abort();
      this.data.actions_disabled = false;
    };
    const sizes = new ResizeObserver(look);
    found.signal.addEventListener('abort', () => sizes.disconnect());
    addEventListener('scroll', look, { passive: true, signal: found.signal });
    sizes.observe(this.jqDom);
    this.own(() => found.abort());
  }

  private _ownActions(actions = this._data.endorse_actions ?? []): EndorseAction[] {
    return actions.filter(({ prsnl_id }) => prsnl_id === this.parent.userId);
  }

  private _chooseCritical(action: CriticalAction): void {
    this.data.critical_action_selected = action;
    this.data.is_critical_action_selected = !this._data.is_critical_action_selected;
    this._choose?.(action);
  }

  /** One request for each action; what the server has done of them closes the page. */
  async _performActionOnDocument(actions: string[], reject_reason = ''): Promise<void> {
    const { parent, jqDom: page } = this;
    if (this._data.is_acting) return;
    this.data.is_acting = true;
    const work = Promise.all(actions.map(action => this._update(action, reject_reason)));
    const outcomes = await parent.coverWhile(work, page);
    this.data.is_acting = false;
    const done = actions.filter((_action, index) => outcomes[index]?.outcome === 'done');
    for (const [index, action] of actions.entries()) {
      const { outcome, words } = outcomes[index] ?? { outcome: 'unknown', words: '' };
      if (outcome !== 'done')
        this._tellFailure(outcome === 'unknown' ? 'sign/review' : action.toLowerCase(), words);
    }
    if (done.length === 0) return;

    const isBoth = done.includes('SIGN') && done.includes('REVIEW');
    const performed = isBoth ? 'SIGN/REVIEW' : (done.at(-1) ?? '');
    this.data.folder_action_selected = performed;
    const left = this._ownActions().filter(({ action }) => !done.includes(action));
    this.data.endorse_actions = left;
    this.data.is_folder_action_selected = !this._data.is_folder_action_selected;
    const what = isBoth ? 'signed and reviewed' : `${performed.toLowerCase()}ed`;
    const name = this._name;
    parent.closePage(page);
    this._answer?.({ action: performed, isLast: left.length === 0 });
    if (done.length === actions.length)
      parent.showNotification(markup`${name}<p>Successfully ${what} document.</p>`, {
        type: 'success',
        about: this._about,
      });
  }

  private async _update(action: string, reject_reason: string) {
    const event_id = Number(this._data.event_id);
    const request = {
      action,
      action_person_id: this.parent.userId ?? 0,
      action_dt_tm: dayjs().format('MM/DD/YYYY HH:mm:ss'),
      comments: '' as const,
      reject_comments: '' as const,
      reject_reason,
      list: [{ event_id }],
    };
    const { items } = await store(
      this,
      '_performActionOnDocument',
      '/message_center/document/update',
      request,
      {
        items: [{ id: event_id, name: this._data.event_disp ?? '', encntr_id: this._data.encntr_id }],
        needsStatus: true,
        look: async sought => ((await this._isDone(action)) ? sought : []),
      },
    );
    refreshAfter(this.parent, items);
    return items[0];
  }

  /** What the user has signed is no longer offered to them. It rejects when nobody can tell. */
  private async _isDone(action: string): Promise<boolean> {
    const event_id = Number(this._data.event_id);
    const { endorse_actions } = await ask(this.parent, '/pt_data/document/get', { event_id });
    if (!Array.isArray(endorse_actions)) throw new Error('The answer holds no endorse_actions.');
    const left = this._ownActions(readActions(endorse_actions));
    return !left.some(own => own.action === action || action === 'REJECT');
  }

  /** Who goes on to another patient's note must not take the answer for that one's. */
  private get _name(): Markup {
    const { person_name = '', event_disp } = this._data;
    const patient_name = this._banner.data.patient_data_demographic.patient_name || person_name;
    return markup`<p><b>${labelOf({ patient_name, subject: event_disp ?? '' })}</b></p>`;
  }

  private _tellFailure(action: string, why: string): void {
    this.parent.showNotification(
      markup`${this._name}<p>Failed to ${action} document, this item will not be removed from Message Center. ${why}</p>`,
      { type: 'error', about: this._about, untilRead: this.signal.aborted },
    );
  }

  private get _about(): string {
    return `document ${this._data.event_id}`;
  }
}
