import type { DAXELMobile } from '../app/DAXELMobile';
import { EditableComponent, type EditableData } from '../chart/EditableComponent';
import type { PageComponentPlace } from '../chart/PageComponent';
import { textIn } from '../chart/textIn';
import { type InputElement, loadElements, singleValue, storeElements } from '../fields/dataElements';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import type { Markup } from '../ui';
import template from './DMHandoffAcuityComponent.html?raw';
import '../chart/component.css';
import './DMHandoffAcuityComponent.css';

interface Acuity {
  /** As it is stored, which may be empty. */
  level: string;
  comment: string;
}

type AcuityData = EditableData<Acuity, InputElement> & { max_length: number };

const levels = ['Acuity not set', 'Stable', 'Watcher', 'Unstable', 'Discharge'];

const defaults: ComponentDefaults<DMHandoffAcuityComponent> = {
  templates: { k7r_tpl_dm_handoff_acuity: template },
  data: {
    pending_change: { level: '', comment: '' },
    max_length: 250,
  },
};

/** How unstable the patient is, for the team, with a comment. */
export class DMHandoffAcuityComponent extends EditableComponent<AcuityData, Acuity, InputElement> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffAcuityComponent', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_acuity', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, pending_change } = this._data;
    const level = Number.parseInt(pending_change.level, 10) || 0;
    return {
      title: comp_def.header_title,
      level,
      comment: pending_change.comment,
      levels: levels.map((name, value) => ({ name, value, selected: value === level })),
    };
  }

  _setupEvents(element: HTMLElement): void {
    const select = element.querySelector('select');
    select?.addEventListener('change', () => {
      this._data.pending_change.level = select.value;
      select.dataset.level = select.value;
      this._edited();
    });
    const area = element.querySelector('textarea');
    area?.addEventListener('input', () => {
      this._data.pending_change.comment = textIn(area, this._data.max_length);
      this._edited();
    });
  }

  protected override async _load(): Promise<InputElement | undefined> {
    const type = this.parent.config.const_acuity_element_type_id;
    const options = { team_id: this._data.team_id, holding: 'value' } as const;
    const reply = type && (await loadElements(this._asker, '_fetchInputData', this._data, [type], options));
    return reply ? reply.elements[0] : undefined;
  }

  protected override _read({ value, values }: InputElement): Acuity {
    return { level: value, comment: _convertAsciiToChar(values[0]?.value ?? '') };
  }

  protected override _send({ level, comment }: Acuity): Promise<boolean> {
    const element = {
      object_index: 1,
      element_type_id: Number(this.parent.config.const_acuity_element_type_id),
      element_type: 'ACUITY',
      storage_level: '',
      data_meaning: 'ACUITY',
      data_patient_id: this._data.data_element?.data_patient_id ?? 0,
      values: [singleValue(level), singleValue(_convertCharToAscii(comment))],
    };
    return storeElements(this, this._data, [element]);
  }

  protected override _shown(value: unknown, member: string): string | Markup {
    return (member === 'level' && levels[Number(value)]) || super._shown(value, member);
  }

  protected override _sent({ level }: Acuity): void {
    const { person_id, team_id, sub_team_id } = this._data;
    const held = level === '' ? '' : Number(level);
    this.parent.mediator.broadcast('ChangeAcuityInd', [held, person_id, team_id, sub_team_id]);
  }
}
