import type { DAXELMobile } from '../app/DAXELMobile';
import { EditableComponent } from '../chart/EditableComponent';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import template from './DMHandoffInputCheckbox.html?raw';
import { singleValue } from './dataElements';
import { type FieldData, type FieldElement, loadField, storeField } from './fieldElement';
import '../chart/component.css';
import type { PageComponentPlace } from '../chart/PageComponent';

const defaults: ComponentDefaults<DMHandoffInputCheckbox> = {
  templates: { k7r_tpl_dm_handoff_input_checkbox: template },
  data: { pending_change: '' },
};

/** One yes or no. */
export class DMHandoffInputCheckbox extends EditableComponent<FieldData<string>, string, FieldElement> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffInputCheckbox', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_input_checkbox', this._buildDataOptionsTpl());
    this._setupEvents(element);
    return element;
  }

  _setupEvents(element: HTMLElement): void {
    element.querySelector('input')?.addEventListener('change', ({ currentTarget }) => {
      const box = currentTarget as HTMLInputElement;
      this.data.pending_change = box.checked ? 'checked' : '';
      this._compared();
    });
  }

  _buildDataOptionsTpl() {
    const { comp_def, pending_change } = this._data;
    return { label: comp_def.header_title, is_checked: pending_change === 'checked' };
  }

  protected override _load() {
    return loadField(this._asker, '_fetchCheckbox', this._data, { holding: 'value' });
  }

  protected override _read({ value }: FieldElement): string {
    return value === 'checked' ? 'checked' : '';
  }

  protected override _send(value: string): Promise<boolean> {
    return storeField(this, singleValue(value));
  }

  protected override _sent(value: string): void {
    const { person_id, comp_def } = this._data;
    const type = Number(comp_def.daxel_options.element_type_id);
    this.parent.mediator.broadcast('OvernightFollowupUpdated', [person_id, value ? 1 : 0, type]);
    this.redraw(); // what is stored is written in bold
  }
}
