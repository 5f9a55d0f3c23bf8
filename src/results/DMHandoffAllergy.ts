import type { DAXELMobile } from '../app/DAXELMobile';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import { type Allergy, allergyLine, readAllergies } from './allergies';
import './DMHandoffAllergy.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import template from './DMHandoffAllergy.html?raw';

interface AllergyData extends PageComponentData {
  allergies: Allergy[];
}

const defaults: ComponentDefaults<DMHandoffAllergy> = {
  templates: { k7r_tpl_dm_handoff_allergy: template },
  data: { allergies: [] },
};

/** A patient's active allergies. */
export class DMHandoffAllergy extends ChartDisplay<AllergyData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffAllergy', defaults, parent, data, options);
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const reply = await this._load('_fetchAllergies', '/pt_data/allergy_list/get', this._patient);
    if (reply) this.data.allergies = readAllergies(reply.list);
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_allergy', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { comp_def, allergies } = this._data;
    const line = allergyLine(allergies);
    return { header_title: comp_def.header_title, ...line, is_empty: !line.severe && !line.others };
  }
}
