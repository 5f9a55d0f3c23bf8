import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults } from '../framework';
import template from './DMHandoffInputEvent.html?raw';
import { shownDate, today, toField } from './eventDates';
import { pickDate } from './pickDate';

/** A dated text as people read it. */
export interface EventRow {
  value: string;
  /** "MM-DD-YYYY" */
  eventdate: string;
  eventtime: string;
  delete_ind: 0 | 1;
}

export function eventRow({ value, eventdate, eventtime }: Omit<EventRow, 'delete_ind'>): EventRow {
  return { value, eventdate, eventtime, delete_ind: 0 };
}

const defaults: ComponentDefaults<DMHandoffInputEvent> = {
  tagName: 'list-item-event',
  templates: { k7r_tpl_dm_handoff_input_event: template },
  uiBindings: { delete_ind: true },
};

/** One event. It writes into its list's own record. */
export class DMHandoffInputEvent extends ComponentBase<EventRow> {
  /** As it was when the row was made. */
  private readonly _former: string;

  constructor(
    parent: DAXELMobile,
    data: EventRow,
    private readonly _onEdited: () => void,
    private readonly _maxLength: number,
  ) {
    super('DMHandoffInputEvent', defaults, parent, data);
    this._former = data.value;
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_event', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { value, eventdate, delete_ind } = this._data;
    return {
      is_deleted: delete_ind === 1,
      text: value,
      date: shownDate(this.parent, eventdate, { short: true }),
      field: toField(eventdate),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => {
        this.data.value = textIn(area, this._maxLength, this._former);
        this._onEdited();
      });
    }
    pickDate(this.parent, element, {
      short: true,
      otherwise: today,
      onPicked: date => {
        this.data.eventdate = date;
        this._onEdited();
      },
    });
    element.querySelector('button')?.addEventListener('click', () => {
      this.data.delete_ind = 1;
      this._onEdited();
    });
  }
}
