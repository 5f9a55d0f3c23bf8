import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { EditableRows } from '../chart/EditableRows';
import { onNewDay } from '../chart/onNewDay';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import { DMHandoffInputEvent, type EventRow } from './DMHandoffInputEvent';
import template from './DMHandoffInputEventList.html?raw';
import { singleValue } from './dataElements';
import { type FieldData, type FieldElement, loadField, storeField } from './fieldElement';
import '../chart/component.css';
import './DMHandoffInputEventList.css';
import type { PageComponentPlace } from '../chart/PageComponent';
import type { Rows } from '../chart/rows';
import { shownDate, today, toField } from './eventDates';
import { pickDate } from './pickDate';

interface EventListData extends FieldData<Rows<EventRow>> {
  new_event: { value: string; eventdate: string };
  maxlength: number;
}

const defaults: ComponentDefaults<DMHandoffInputEventList> = {
  templates: { k7r_tpl_dm_handoff_input_eventlist: template },
  data: { pending_change: {}, maxlength: 250 },
};

/** Short dated events. A save sends them all: what is left out is deleted. */
export class DMHandoffInputEventList extends EditableRows<EventListData, EventRow, FieldElement> {
  protected override readonly _kind = { edits: ['value', 'eventdate'], date: 'eventdate' } as const;

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    const new_event = { value: '', eventdate: today() };
    super('DMHandoffInputEventList', defaults, parent, Object.assign(data, { new_event }), options);
    this.init();
  }

  protected override _init(): void {
    let usual = today();
    onNewDay(this, () => {
      if (!this._entry && this._data.new_event.eventdate === usual) this._clearEntry();
      usual = today();
      this.redraw();
    });
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_eventlist', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const { maxlength: maxLength } = this._data;
    this.fillSlot<DMHandoffInputEvent>(element, 'list-events', former =>
      this._rowsIn(
        former,
        (row, options) => new DMHandoffInputEvent(this.parent, row, { ...options, maxLength }),
      ),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, new_event } = this._data;
    return {
      title: comp_def.header_title,
      text: new_event.value,
      date: shownDate(this.parent, new_event.eventdate, { short: true }),
      field: toField(new_event.eventdate),
      is_empty: !new_event.value,
    };
  }

  _setupEvents(element: HTMLElement): void {
    const entry = part(element, '.k7r-dm-event-new', HTMLElement);
    this._followEntry(entry, this._data.maxlength, text => {
      this._data.new_event.value = text;
    });
    pickDate(this.parent, entry, {
      short: true,
      otherwise: today,
      onPicked: date => {
        this._data.new_event.eventdate = date;
      },
    });
  }

  protected override _load() {
    return loadField(this._asker, '_fetchInputData', this._data, { holding: 'values', mayLack: true });
  }

  protected override _readRows({ values }: FieldElement): EventRow[] {
    return values.map(({ value, eventdate, eventtime }) => ({
      value: _convertAsciiToChar(value),
      eventdate,
      eventtime,
    }));
  }

  /** The last one comes first. */
  protected override _send(rows: Rows<EventRow>): Promise<boolean> {
    const values = Object.values(rows).map(({ value, eventdate, eventtime }) => ({
      ...singleValue(_convertCharToAscii(value)),
      eventdate,
      eventtime,
    }));
    return storeField(this, values.reverse());
  }

  protected override get _entry(): string {
    return this._data.new_event.value;
  }

  protected override _newRow(): EventRow {
    return { ...this._data.new_event, eventtime: '00:00:00' };
  }

  protected override _clearEntry(): void {
    this._data.new_event = { value: '', eventdate: today() };
  }
}
