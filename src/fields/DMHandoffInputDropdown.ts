import type { DAXELMobile } from '../app/DAXELMobile';
import { EditableComponent } from '../chart/EditableComponent';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import template from './DMHandoffInputDropdown.html?raw';
import { singleValue } from './dataElements';
import { type FieldData, type FieldElement, loadField, storeField } from './fieldElement';
import '../chart/component.css';
import type { PageComponentPlace } from '../chart/PageComponent';

const defaults: ComponentDefaults<DMHandoffInputDropdown> = {
  templates: { k7r_tpl_dm_handoff_input_dropdown: template },
  data: { pending_change: '' },
};

/** One of the site's choices. */
export class DMHandoffInputDropdown extends EditableComponent<FieldData<string>, string, FieldElement> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffInputDropdown', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_dropdown', this._buildDataOptionsTpl());
    this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    element.querySelector('select')?.addEventListener('change', ({ currentTarget }) => {
      this.data.pending_change = this._getSelectedOption(currentTarget as HTMLSelectElement);
      this._edited();
    });
  }

  _getSelectedOption(select: HTMLSelectElement): string {
    return select.selectedOptions[0]?.textContent ?? '';
  }

  _buildDataOptionsTpl() {
    const { comp_def, pending_change: shown } = this._data;
    const names = (comp_def.daxel_options.opt_list ?? []).map(({ option_name }) => option_name);
    return {
      title: comp_def.header_title,
      // Without its own entry the first choice would look like the one that is stored.
      other: names.includes(shown) ? null : { name: shown },
      options: names.map((name, position) => ({ name, position, selected: name === shown })),
    };
  }

  protected override _load() {
    return loadField(this._asker, '_fetchInputDropdownData', this._data, { holding: 'value', mayLack: true });
  }

  protected override _read({ value }: FieldElement): string {
    return value;
  }

  protected override _send(value: string): Promise<boolean> {
    return storeField(this, [singleValue(value)]);
  }
}
