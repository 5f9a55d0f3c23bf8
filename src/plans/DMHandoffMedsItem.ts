import type { DAXELMobile } from '../app/DAXELMobile';
import { medicationState } from '../chart/medicationState';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import template from './DMHandoffMedsItem.html?raw';
import { type NotedData, NotedItem, type NotedOptions, notedDefaults } from './NotedItem';
import type { MedRecord } from './resources';
import './DMHandoffMedsItem.css';

interface MedsItemData extends NotedData {
  data_element: MedRecord;
}

const defaults: ComponentDefaults<DMHandoffMedsItem> = {
  ...notedDefaults,
  templates: { k7r_tpl_dm_handoff_meds_item: template },
};

/** No dose looks like these: "10-12-14" may be one. */
const sureDate = /\b\d\d\/\d\d\/(?:\d{4}|\d\d(?= \d\d:\d\d))\b/g;

export class DMHandoffMedsItem extends NotedItem<MedsItemData> {
  constructor(
    parent: DAXELMobile,
    data: Omit<MedsItemData, 'show_notes'>,
    options: ComponentOptions<NotedOptions>,
  ) {
    super('DMHandoffMedsItem', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_meds_item', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { data_element: med, pending_change } = this._data;
    return {
      name: `${medicationState(med)}${med.name}`,
      dose: med.dose_string.replace(sureDate, date =>
        this.parent.daxelMobileUtilities._parseAndFormatDateContent(date),
      ),
      ...this._noteOptions(med.name),
      is_printed: Number(pending_change.dontprint) !== 1,
    };
  }

  _setupEvents(element: HTMLElement): void {
    this._followNote(element);
    element.querySelector('[data-print]')?.addEventListener('click', () => {
      const print = Number(this._data.pending_change.dontprint);
      if (print !== 0 && print !== 1) return;
      this.data.pending_change.dontprint = 1 - print;
      this._edited();
    });
  }
}
