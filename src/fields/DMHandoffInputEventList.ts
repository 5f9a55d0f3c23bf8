import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import { DMHandoffInputEvent, type EventRow } from './DMHandoffInputEvent';
import template from './DMHandoffInputEventList.html?raw';
import { singleValue } from './dataElements';
import { ElementComponent, type ElementData, elementFlags } from './ElementComponent';
import '../chart/component.css';
import './DMHandoffInputEventList.css';
import type { PageComponentPlace } from '../chart/PageComponent';
import { shownDate, today, toField } from './eventDates';
import { pickDate } from './pickDate';

/** `pending_change` holds every row there has been, in the order on screen; deleted ones stay, hidden. */
interface EventListData extends ElementData<EventRow[]> {
  new_event: { value: string; eventdate: string };
  maxlength: number;
  /** Flipped to draw the list again. */
  reload_list_events: boolean;
}

const defaults: ComponentDefaults<DMHandoffInputEventList> = {
  tagName: 'dm-handoff-input-eventlist',
  templates: { k7r_tpl_dm_handoff_input_eventlist: template },
  initList: [{ method: '_fetchValue', preventRender: true }],
  uiBindings: { reload_list_events: true, discard_changes: true },
  data: { ...elementFlags, pending_change: [], maxlength: 250, reload_list_events: false },
};

/** Short dated events. A save sends them all: what is left out is deleted. */
export class DMHandoffInputEventList extends ElementComponent<EventListData, EventRow[]> {
  protected override readonly _rowNames = { content: ['value', 'eventdate'] };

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
    this.fillSlot<DMHandoffInputEvent>(element, 'list-events', () =>
      this.data.pending_change.map(
        row => new DMHandoffInputEvent(this.parent, row, () => this._edited(), this._data.maxlength),
      ),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { api_error, comp_def, new_event } = this._data;
    return {
      api_error,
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
    return this._ask('_fetchInputData', { holding: 'values', mayLack: true }, element =>
      (element?.values ?? []).map(
        ({ value, eventdate, eventtime }): EventRow => ({
          value: _convertAsciiToChar(value),
          eventdate,
          eventtime,
          delete_ind: 0,
        }),
      ),
    );
  }

  /** The last one comes first. */
  protected override _send(rows: EventRow[]): Promise<boolean> {
    const live = rows.filter(({ delete_ind }) => !delete_ind).reverse();
    return this._sendValues(
      live.map(({ value, eventdate, eventtime }) => ({
        ...singleValue(_convertCharToAscii(value)),
        eventdate,
        eventtime,
      })),
    );
  }

  protected override _add(): void {
    const { new_event } = this._data;
    if (!new_event.value) return;
    const event = { ...new_event, eventtime: '00:00:00' };
    this._stored.push({ ...event, delete_ind: 1 });
    this.data.pending_change.push({ ...event, delete_ind: 0 });
    this._data.new_event = { value: '', eventdate: today() };
    this.data.reload_list_events = !this._data.reload_list_events;
    this._edited();
  }
}
