import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import type { RowOptions } from '../chart/EditableRows';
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
}

const defaults: ComponentDefaults<DMHandoffInputEvent> = {
  templates: { k7r_tpl_dm_handoff_input_event: template },
  // What others have changed: the user's own edits are on screen already.
  uiBindings: { value: ['textarea'], eventdate: true },
};

/** One event. It writes into its list's own record. */
export class DMHandoffInputEvent extends ComponentBase<EventRow, RowOptions & { maxLength: number }> {
  constructor(parent: DAXELMobile, data: EventRow, options: RowOptions & { maxLength: number }) {
    super('DMHandoffInputEvent', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_event', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { value, eventdate } = this._data;
    return {
      text: value,
      date: shownDate(this.parent, eventdate, { short: true }),
      field: toField(eventdate),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const { maxLength = 0, onEdited, onDeleted } = this.options;
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => {
        this._data.value = textIn(area, maxLength);
        onEdited?.();
      });
    }
    pickDate(this.parent, element, {
      short: true,
      otherwise: today,
      onPicked: date => {
        this._data.eventdate = date;
        onEdited?.();
      },
    });
    element.querySelector('button')?.addEventListener('click', () => onDeleted?.());
  }
}
