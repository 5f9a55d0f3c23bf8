import type { DAXELMobile } from '../app/DAXELMobile';
import { editableFlags } from '../chart/EditableComponent';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { DMHandoffInputHistory } from './DMHandoffInputHistory';
import template from './DMHandoffInputHistoryList.html?raw';
import { ElementComponent, type ElementData } from './ElementComponent';
import '../chart/component.css';
import './DMHandoffInputHistoryList.css';
import type { Rows } from '../chart/joinVersions';
import type { PageComponentPlace } from '../chart/PageComponent';
import type { InputElement } from './dataElements';
import { shownDate, today, toField } from './eventDates';
import { type HistoryRow, historyChanges, historyRow } from './historyRows';
import { pickDate } from './pickDate';

/** The last row stands at the top. */
interface HistoryListData extends ElementData<Rows<HistoryRow>> {
  new_row: { text: string; date: string };
  /** The date that the form proposes. */
  history_date: string;
  max_length: number;
}

const defaults: ComponentDefaults<DMHandoffInputHistoryList> = {
  tagName: 'dm-handoff-input-historylist',
  templates: { k7r_tpl_dm_handoff_input_historylist: template },
  initList: [{ method: '_fetchValue', preventRender: true }],
  uiBindings: { discard_changes: true },
  data: { ...editableFlags, pending_change: {}, max_length: 20_000 },
};

/** Dated texts, of which a save sends only what has changed. */
export class DMHandoffInputHistoryList extends ElementComponent<
  HistoryListData,
  Rows<HistoryRow>,
  { element_options: string }
> {
  protected override readonly _rowNames = { id: 'sequence', content: ['value', 'eventdate'] as const };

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
    this.fillSlot<DMHandoffInputHistory>(element, 'list-histories', former =>
      Object.values(this.data.pending_change)
        .map(
          row =>
            former.find(({ data }) => data === row) ?? new DMHandoffInputHistory(this.parent, row, options),
        )
        .reverse(),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, new_row } = this._data;
    return {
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
    return this._ask('_fetchInputData', { holding: 'values' });
  }

  protected override _read({ values }: InputElement): Rows<HistoryRow> {
    return Object.fromEntries(values.map(historyRow).entries());
  }

  protected override _send(rows: Rows<HistoryRow>): Promise<boolean> {
    return this._sendValues(historyChanges(this._stored, rows));
  }

  protected override _add(): void {
    const { text, date } = this._data.new_row;
    if (!text) return;
    const provider_name = this.parent.userPrefs.full_name ?? '';
    this._resetForm();
    const row = { value: text, eventdate: date, eventtime: '00:00:00', sequence: 0, provider_name };
    this._addRow(historyRow(row));
  }

  private _resetForm(): void {
    this._data.new_row = { text: '', date: this._data.history_date };
  }
}
