import type { DAXELMobile } from '../app/DAXELMobile';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import './DMHandoffProcedureList.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import template from './DMHandoffProcedureList.html?raw';
import { procedureRow, readProcedures } from './procedures';
import type { SurgicalCaseRecord } from './resources';

interface ProcedureListData extends PageComponentData {
  data_element: { list: SurgicalCaseRecord[] };
}

const defaults: ComponentDefaults<DMHandoffProcedureList> = {
  templates: { k7r_tpl_dm_handoff_procedure_list: template },
  data: { data_element: { list: [] } },
};

/** A patient's surgeries, with the days since. */
export class DMHandoffProcedureList extends ChartDisplay<ProcedureListData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffProcedureList', defaults, parent, data, options);
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const reply = await this._load('_fetchProcedureList', '/pt_data/procedures/get', this._element);
    if (reply) this.data.data_element = opaque({ list: readProcedures(reply.list) });
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_procedure_list', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { comp_def, data_element } = this._data;
    const procedures = data_element.list.map(procedureRow).map(row => ({
      ...row,
      date: this._localDates(row.date),
    }));
    return { header_title: comp_def.header_title, procedures, has_procedures: procedures.length > 0 };
  }
}
