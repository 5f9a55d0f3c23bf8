import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { EditableRows } from '../chart/EditableRows';
import { onNewDay } from '../chart/onNewDay';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { DMHandoffInputHistory } from './DMHandoffInputHistory';
import template from './DMHandoffInputHistoryList.html?raw';
import '../chart/component.css';
import './DMHandoffInputHistoryList.css';
import type { PageComponentPlace } from '../chart/PageComponent';
import type { Rows } from '../chart/rows';
import { shownDate, today, toField } from './eventDates';
import { type FieldData, type FieldElement, loadField, storeField } from './fieldElement';
import { type HistoryRow, historyChanges, historyRow } from './historyRows';
import { pickDate } from './pickDate';

/** The last row stands at the top. */
interface HistoryListData extends FieldData<Rows<HistoryRow>> {
  new_row: { text: string; date: string };
  /** The date that the form proposes. */
  history_date: string;
  max_length: number;
}

const defaults: ComponentDefaults<DMHandoffInputHistoryList> = {
  templates: { k7r_tpl_dm_handoff_input_historylist: template },
  data: { pending_change: {}, max_length: 20_000 },
};

/** Dated texts, of which a save sends only what has changed. */
export class DMHandoffInputHistoryList extends EditableRows<
  HistoryListData,
  HistoryRow,
  FieldElement,
  { element_options: string }
> {
  protected override readonly _kind = {
    id: 'sequence',
    edits: ['value', 'eventdate'],
    date: 'eventdate',
  } as const;

  constructor(
    parent: DAXELMobile,
    data: PageComponentPlace,
    options?: ComponentOptions<{ element_options: string }>,
  ) {
    const form = { history_date: today(), new_row: { text: '', date: today() } };
    super('DMHandoffInputHistoryList', defaults, parent, Object.assign(data, form), options);
    this.init();
  }

  protected override _init(): void {
    onNewDay(this, () => {
      const { history_date, new_row } = this._data;
      this._data.history_date = today();
      if (!this._entry && new_row.date === history_date) this._clearEntry();
      this.redraw();
    });
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_historylist', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const isSet = (option: string) => this.parent._getOption(this.options.element_options, option, false);
    const isReadOnly = isSet('read_only') || isSet('draw_simple_text');
    this.fillSlot<DMHandoffInputHistory>(element, 'list-histories', former =>
      this._rowsIn(
        former,
        (row, options) => new DMHandoffInputHistory(this.parent, row, { ...options, isReadOnly }),
      ).reverse(),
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
    const form = part(element, '.k7r-dm-history-new', HTMLElement);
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
    return loadField(this._asker, '_fetchInputData', this._data, { holding: 'values' });
  }

  protected override _readRows({ values }: FieldElement): HistoryRow[] {
    return values.map(historyRow);
  }

  /** Rows stay where their user has seen them, also where the server sorts them. What others have added follows. */
  protected override _recognise(loaded: Rows<HistoryRow>, sent: Rows<HistoryRow>): Rows<HistoryRow> {
    const rows = super._recognise(loaded, sent);
    const inOrder = Object.entries({ ...this._stored, ...this._data.pending_change, ...rows });
    return Object.fromEntries(inOrder.filter(([name]) => name in rows));
  }

  protected override _send(rows: Rows<HistoryRow>): Promise<boolean> {
    return storeField(this, historyChanges(this._stored, rows));
  }

  /** Who has written it last is the server's to say. */
  protected override _sent(): void {
    void this._fetchValue();
  }

  protected override get _entry(): string {
    return this._data.new_row.text;
  }

  protected override _newRow(): HistoryRow {
    const { text, date } = this._data.new_row;
    const provider_name = this.parent.userPrefs.full_name ?? '';
    return { value: text, eventdate: date, eventtime: '00:00:00', sequence: 0, provider_name };
  }

  protected override _clearEntry(): void {
    this._data.new_row = { text: '', date: this._data.history_date };
  }
}
