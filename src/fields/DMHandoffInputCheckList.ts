import type { DAXELMobile } from '../app/DAXELMobile';
import { EditableComponent } from '../chart/EditableComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import { askSmartData, hasSmartData } from './askSmartData';
import template from './DMHandoffInputCheckList.html?raw';
import { type CheckRow, DMHandoffInputCheckListItem } from './DMHandoffInputCheckListItem';
import { type InputValue, singleValue } from './dataElements';
import { type FieldData, type FieldElement, loadField, storeField } from './fieldElement';
import '../chart/component.css';
import './DMHandoffInputCheckList.css';
import type { PageComponentPlace } from '../chart/PageComponent';

/** `pending_change` has a record for each option of the layout. */
type CheckListData = FieldData<CheckRow[]>;

const defaults: ComponentDefaults<DMHandoffInputCheckList> = {
  templates: { k7r_tpl_dm_handoff_input_checklist: template },
  data: { pending_change: [] },
};

/** The site's options, each with a tick, notes and what is known of it now. A save sends them all. */
export class DMHandoffInputCheckList extends EditableComponent<CheckListData, CheckRow[], FieldElement> {
  private _rows: DMHandoffInputCheckListItem[] = [];
  /** What is known of each option; a text stands in its place until it has come. */
  private _smartData: (object | string | undefined)[] = [];
  private _isIncomplete = false;

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffInputCheckList', defaults, parent, data, options);
    this.init();
  }

  protected override _init(): void {
    void this._fetchSmartContent();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_checklist', this._buildDataOptionsTpl());
    this.fillSlot<DMHandoffInputCheckListItem>(element, 'check-list', former => {
      const { data_element } = this._data;
      const options = { ...this._rowOptions, onEdited: () => this._compared() };
      this._rows = this.data.pending_change.map((pending_change, index) => {
        const smartData = this._smartData[index];
        const data = { data_element: data_element?.values[index], pending_change, smartData };
        return this._rowOf(former, data, () => new DMHandoffInputCheckListItem(this.parent, data, options));
      });
      return this._rows;
    });
    return element;
  }

  _buildDataOptionsTpl() {
    return { title: this._data.comp_def.header_title };
  }

  protected override _load() {
    return loadField(this._asker, '_fetchCheckList', this._data, { holding: 'values' });
  }

  protected override _read({ values }: FieldElement): CheckRow[] {
    return this._options.map(({ option_name }, index) => readRow(option_name, values[index]));
  }

  /** One after the other; a slow one keeps nobody from the ticks. */
  async _fetchSmartContent(): Promise<void> {
    const values = this._data.data_element?.values.slice(0, this._options.length) ?? [];
    // An empty line would read as "none".
    this._smartData = values.map(value => (hasSmartData(value) ? 'Loading...' : undefined));
    for (const [index, value] of values.entries()) {
      if (!hasSmartData(value)) continue;
      const reply = await askSmartData(this, this._data, value);
      if (this.signal.aborted) return;
      if (!reply) {
        this._isIncomplete = true;
        this._setFailed(true);
      }
      this._smartData[index] = reply ? opaque(reply) : 'Unable to load.';
      const row = this._rows[index];
      if (row) row.data.smartData = this._smartData[index];
    }
  }

  /** A save looks at the ticks again, and brings back nothing of what is missing beside them. */
  protected override _setFailed(failed: boolean): void {
    super._setFailed(failed || this._isIncomplete);
  }

  protected override _send(rows: CheckRow[]): Promise<boolean> {
    return storeField(
      this,
      rows.map(({ value_checked_ind, value, eventdate, eventtime }) => ({
        value_checked_ind,
        ...singleValue(_convertCharToAscii(value)),
        eventdate,
        eventtime,
      })),
    );
  }

  private get _options(): { option_name: string }[] {
    return this._data.comp_def.daxel_options.opt_list ?? [];
  }
}

function readRow(name: string, value: InputValue | undefined): CheckRow {
  return {
    name,
    value_checked_ind: value?.value_checked_ind === 1 ? 1 : 0,
    value: _convertAsciiToChar(value?.value ?? ''),
    eventdate: value?.eventdate ?? '',
    eventtime: value?.eventtime ?? '',
  };
}
