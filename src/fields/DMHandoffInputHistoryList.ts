import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { DMHandoffInputHistory } from './DMHandoffInputHistory';
import template from './DMHandoffInputHistoryList.html?raw';
import { ElementComponent, type ElementData, elementFlags } from './ElementComponent';
import '../chart/component.css';
import './DMHandoffInputHistoryList.css';
import type { PageComponentPlace } from '../chart/PageComponent';
import { shownDate, today, toField } from './eventDates';
import { type HistoryRow, historyChanges, readHistoryRow } from './historyRows';
import { pickDate } from './pickDate';

/** `pending_change` holds every row there has been; the last one stands at the top, and deleted ones stay, hidden. */
interface HistoryListData extends ElementData<HistoryRow[]> {
  new_row: { text: string; date: string };
  /** The date that the form proposes. */
  history_date: string;
  max_length: number;
  /** Flipped to draw the list again. */
  reload_history_list: boolean;
}

const defaults: ComponentDefaults<DMHandoffInputHistoryList> = {
  tagName: 'dm-handoff-input-historylist',
  templates: { k7r_tpl_dm_handoff_input_historylist: template },
  initList: [{ method: '_fetchValue', preventRender: true }],
  uiBindings: { reload_history_list: true, discard_changes: true, api_error: true },
  data: { ...elementFlags, pending_change: [], max_length: 20_000, reload_history_list: false },
};

/** Dated texts, of which a save sends only what has changed. */
export class DMHandoffInputHistoryList extends ElementComponent<
  HistoryListData,
  HistoryRow[],
  { element_options: string }
> {
  protected override readonly _rowNames = { id: 'sequence', content: ['value', 'eventdate'] };

  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace,
    options?: ComponentOptions<{ element_options: string }>,
  ) {
    const form = { history_date: today(), new_row: { text: '', date: today() } };
    super('DMHandoffInputHistoryList', defaults, parent, Object.assign(data, form), options);
    this.init();
  }

  override discard(): void {
    if (this._data.unsaved_changes) this._resetForm();
    super.discard();
  }

  protected override get _entry(): string {
    return this._data.new_row.text;
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_historylist', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const choices = this.options.element_options;
    const options = {
      readOnly: this.parent._getOption(choices, 'read_only', false),
      drawSimpleText: this.parent._getOption(choices, 'draw_simple_text', false),
      onEdited: () => this._edited(),
    };
    this.fillSlot<DMHandoffInputHistory>(element, 'list-histories', () =>
      this.data.pending_change.toReversed().map(row => new DMHandoffInputHistory(this.parent, row, options)),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { api_error, comp_def, new_row } = this._data;
    return {
      api_error,
      title: comp_def.header_title,
      text: new_row.text,
      date: shownDate(this.parent, new_row.date),
      field: toField(new_row.date),
      is_empty: !new_row.text,
    };
  }

  _setupEvents(element: HTMLElement): void {
    const form = element.querySelector('.k7r-dm-history-new');
    if (!form) return;
    this._followEntry(form, this._data.max_length, text => {
      this._data.new_row.text = text;
    });
    pickDate(this.parent, form, {
      otherwise: () => this._data.history_date,
      onPicked: date => {
        this._data.new_row.date = date;
      },
    });
  }

  protected override _load() {
    return this._ask('_fetchInputData', { holding: 'values' }, element =>
      (element?.values ?? []).map(readHistoryRow),
    );
  }

  protected override _send(rows: HistoryRow[]): Promise<boolean> {
    return this._sendValues(historyChanges(this._stored, rows));
  }

  protected override _add(): void {
    const { text, date } = this._data.new_row;
    if (!text) return;
    const provider_name = this.parent.userPrefs.full_name ?? '';
    const row = { value: text, eventdate: date, eventtime: '00:00:00', sequence: 0, provider_name };
    this._stored.push({ ...row, delete_ind: 1 });
    this.data.pending_change.push({ ...row, delete_ind: 0 });
    this._resetForm();
    this.data.reload_history_list = !this._data.reload_history_list;
    this._edited();
  }

  private _resetForm(): void {
    this._data.new_row = { text: '', date: this._data.history_date };
  }
}
