import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import type { RowOptions } from '../chart/EditableRows';
import { lockFields } from '../chart/lockFields';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import template from './DMHandoffInputHistory.html?raw';
import { shownDate, today, toField } from './eventDates';
import type { HistoryRow } from './historyRows';
import { pickDate } from './pickDate';

const maxLength = 1000;

const defaults: ComponentDefaults<DMHandoffInputHistory> = {
  templates: { k7r_tpl_dm_handoff_input_history: template },
  // What others have changed: the user's own edits are on screen already.
  uiBindings: { value: ['textarea'], eventdate: true, provider_name: ['footer'] },
};

/** One entry of a history. It writes into its list's own record. */
export class DMHandoffInputHistory extends ComponentBase<HistoryRow, RowOptions> {
  constructor(parent: DAXELMobile, data: HistoryRow, options: ComponentOptions<RowOptions>) {
    super('DMHandoffInputHistory', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_history', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    if (this.options.isReadOnly) lockFields(element);
    else this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { value, eventdate, provider_name } = this._data;
    return {
      is_read_only: this.options.isReadOnly,
      text: value,
      name: value.slice(0, 80), // it may be pages long
      date: shownDate(this.parent, eventdate),
      field: toField(eventdate),
      provider_name,
    };
  }

  _setupEvents(element: HTMLElement): void {
    const edited = () => this.options.onEdited?.();
    const area = element.querySelector('textarea');
    if (area) {
      blockEnter(area);
      area.addEventListener('input', () => {
        this._data.value = textIn(area, maxLength);
        edited();
      });
    }
    pickDate(this.parent, element, {
      otherwise: today,
      onPicked: date => {
        this._data.eventdate = date;
        edited();
      },
    });
    element.querySelector('button')?.addEventListener('click', event => {
      event.preventDefault();
      this.options.onDeleted?.();
    });
  }
}
