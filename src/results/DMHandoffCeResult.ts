import { offerSubscription } from '../alerts/offerSubscription';
import type { DAXELMobile } from '../app/DAXELMobile';
import { wholeNumbers } from '../app/text/wholeNumbers';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { screenClass } from '../start';
import { type Markup, markup, onTap } from '../ui';
import './DMHandoffCeResult.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import { clinicalEventRequest } from './clinicalEventRequest';
import { type ClinicalEvent, readClinicalEvents } from './clinicalEvents';
import { readOptions } from './componentOptions';
import template from './DMHandoffCeResult.html?raw';
import { withNormalcy } from './normalcyMark';
import {
  type DocumentRow,
  ResultDisplay,
  type ResultRow,
  resultOptions,
  type ShownResult,
} from './resultRows';

interface CeResultData extends PageComponentData {
  data_element: { events: ClinicalEvent[] };
}

const defaults: ComponentDefaults<DMHandoffCeResult> = {
  templates: { k7r_tpl_dm_handoff_clinical_event_results: template },
  data: { data_element: { events: [] } },
};

const nothing = markup`<span class="ui-soft">–</span>`;

/** A patient's recent results: the newest of each kind with its range, or a list of documents. */
export class DMHandoffCeResult extends ChartDisplay<CeResultData> {
  readonly combined_options = readOptions(resultOptions, this._data.comp_def);

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffCeResult', defaults, parent, data, options);
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const request = clinicalEventRequest(this._data, this.combined_options);
    const reply = await this._load('_fetchInputData', '/pt_data/clinical_event/get', request);
    this.data.data_element = opaque({ events: readClinicalEvents(reply?.events) });
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate(
      'k7r_tpl_dm_handoff_clinical_event_results',
      this._buildDataOptionsTpl(),
    );
    this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    onTap(element, (_tap, { dataset }) => this._openNote(dataset.eventId ?? ''), {
      on: '[data-note]',
      controls: true,
    });
    offerSubscription(this.parent, element, this._data);
  }

  _buildDataOptionsTpl() {
    const { comp_def, data_element } = this._data;
    const { events } = data_element;
    const is_document_list = this.combined_options.displayTemplate === 'DOCUMENTLIST';
    const view = { header_title: comp_def.header_title, is_document_list };
    if (events.length === 0) return { ...view, message: 'No results found.' };

    const display = new ResultDisplay(this.combined_options, this._localDates);
    return is_document_list
      ? {
          ...view,
          columns: [
            { title: 'Value', look: 'value' },
            { title: 'Title', look: 'title' },
            { title: 'Date', look: 'date' },
            { title: 'Provider', look: 'provider' },
          ],
          rows: display.documentRows(events).map(row => ({ ...row, cells: documentCells(row) })),
        }
      : {
          ...view,
          columns: [
            { title: 'Result', look: 'name' },
            { title: 'Last Value', look: 'value' },
            { title: 'Last Date', look: 'date' },
            { title: 'Range(Min-Max)', look: 'range' },
          ],
          rows: display.resultRows(events).map(row => ({
            ...row,
            has_heading: row.heading !== undefined,
            is_wide: row.is_note || (!row.range && row.value.text.length > 6),
            cells: resultCells(row),
          })),
        };
  }

  private _openNote(event_id: string): void {
    const ClinicalNoteViewer = screenClass('DMClinicalNoteViewer');
    const viewer = new ClinicalNoteViewer(this.parent, {
      ...this._patient,
      event_id,
      read_only_note: true,
    });
    this.parent.openPage(viewer.render(), null, true);
  }
}

interface Cell {
  tag: 'td' | 'th';
  role: 'cell' | 'rowheader';
  look: string;
  content: Markup | string;
}

const cell = (look: string, content: Markup | string): Cell => ({
  tag: 'td',
  role: 'cell',
  look,
  content: content || nothing,
});

function resultCells({ name, is_inactive, units, value, is_note, date, range }: ResultRow): Cell[] {
  const title = markup`<span class="k7r-dm-result-event k7r-dm-result-cut${is_inactive && ' k7r-dm-result-inactive'}">${wholeNumbers(name)}</span>${
    is_inactive && markup`<small>inactive</small>`
  }${units && markup`<small>( ${units} )</small>`}`;
  return [
    { ...cell('name', title), tag: 'th', role: 'rowheader' },
    cell('value', shownResult(value, is_note)),
    cell('date', date),
    cell(
      'range',
      range ? markup`${shownResult(range[0])}&nbsp;&nbsp;-&nbsp;&nbsp;${shownResult(range[1])}` : markup``,
    ),
  ];
}

function documentCells({ value, is_note, title, date, provider }: DocumentRow): Cell[] {
  return [
    cell('value', shownResult(value, is_note)),
    cell('title', title),
    cell('date', date),
    cell('provider', markup`${provider}`),
  ];
}

/** No value that can be cut: "125,00" is another one than "125,000". */
const isFigure = (text: string) => /^\W*\d[\d.,/ -]{0,14}\W*$/.test(text);

function shownResult({ text, units, name, normalcy, wraps }: ShownResult, isNote = false): Markup {
  if (!text.trim() && !isNote) return withNormalcy(nothing, normalcy);
  const look = isFigure(text) ? ' k7r-dm-result-figure' : !wraps && ' k7r-dm-result-cut';
  const value = markup`<span class="k7r-dm-result-text${look}">${wholeNumbers(text || 'Open')}</span>`;
  const shown = withNormalcy(markup`${value}${units && markup` <small>${units}</small>`}`, normalcy);
  return markup`${name && markup`<small>${name}</small>`}${
    isNote ? markup`<button type="button" class="k7r-dm-result-note">${shown}</button>` : shown
  }`;
}
