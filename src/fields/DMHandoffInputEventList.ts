import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/part';
import { editableFlags } from '../chart/EditableComponent';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import { DMHandoffInputEvent, type EventRow, eventRow } from './DMHandoffInputEvent';
import template from './DMHandoffInputEventList.html?raw';
import { type InputElement, singleValue } from './dataElements';
import { ElementComponent, type ElementData } from './ElementComponent';
import '../chart/component.css';
import './DMHandoffInputEventList.css';
import type { Rows } from '../chart/joinVersions';
import type { PageComponentPlace } from '../chart/PageComponent';
import { shownDate, today, toField } from './eventDates';
import { pickDate } from './pickDate';

interface EventListData extends ElementData<Rows<EventRow>> {
  new_event: { value: string; eventdate: string };
  maxlength: number;
}

const defaults: ComponentDefaults<DMHandoffInputEventList> = {
  tagName: 'dm-handoff-input-eventlist',
  templates: { k7r_tpl_dm_handoff_input_eventlist: template },
  initList: [{ method: '_fetchValue', preventRender: true }],
  uiBindings: { discard_changes: true },
  data: { ...editableFlags, pending_change: {}, maxlength: 250 },
};

/** Short dated events. A save sends them all: what is left out is deleted. */
export class DMHandoffInputEventList extends ElementComponent<EventListData, Rows<EventRow>> {
  protected override readonly _rowNames = { content: ['value', 'eventdate'] as const };

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    const new_event = { value: '', eventdate: today() };
    super('DMHandoffInputEventList', defaults, parent, Object.assign(data, { new_event }), options);
    this.init();
  }

  override discard(): void {
    if (this._data.unsaved_changes) this._data.new_event = { value: '', eventdate: today() };
    super.discard();
  }

  protected override get _entry(): string {
    return this._data.new_event.value;
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_eventlist', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const edited = () => this._edited();
    this.fillSlot<DMHandoffInputEvent>(element, 'list-events', former =>
      Object.values(this.data.pending_change).map(
        row =>
          former.find(({ data }) => data === row) ??
          new DMHandoffInputEvent(this.parent, row, edited, this._data.maxlength),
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
    const entry = element.querySelector('.k7r-dm-event-new');
    if (!entry) return;
    const area = part(entry, 'textarea', HTMLTextAreaElement);
    area.addEventListener('input', () => {
      if (!area.value.trim()) area.value = ''; // before the text is taken
    });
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

  /** An element that was never written may be missing in the answer. */
  protected override _load() {
    return this._ask('_fetchInputData', { holding: 'values', mayLack: true });
  }

  protected override _read({ values }: InputElement): Rows<EventRow> {
    const rows = values.map(({ value, eventdate, eventtime }) =>
      eventRow({ value: _convertAsciiToChar(value), eventdate, eventtime }),
    );
    return Object.fromEntries(rows.entries());
  }

  /** The last one comes first. */
  protected override _send(rows: Rows<EventRow>): Promise<boolean> {
    const values = Object.values(rows).map(({ value, eventdate, eventtime }) => ({
      ...singleValue(_convertCharToAscii(value)),
      eventdate,
      eventtime,
    }));
    return this._sendValues(values.reverse());
  }

  protected override _add(): void {
    const { new_event } = this._data;
    if (!new_event.value) return;
    this._data.new_event = { value: '', eventdate: today() };
    this._addRow(eventRow({ ...new_event, eventtime: '00:00:00' }));
  }
}
