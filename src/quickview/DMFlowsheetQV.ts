import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults } from '../framework';
import { type MarkupPart, markup } from '../ui';
import template from './DMFlowsheetQV.html?raw';
import { type FlowsheetOptions, flowsheet, readFlowsheetOptions } from './flowsheet';
import { foreignMarkup } from './foreignMarkup';
import { QuickViewWidget, type QuickViewWidgetData } from './QuickViewWidget';

const defaults: ComponentDefaults<DMFlowsheetQV> = {
  templates: { k7r_tpl_dm_flowsheet_quick_view: template },
};

/** The newest values of some elements, hour by hour. */
export class DMFlowsheetQV extends QuickViewWidget {
  private readonly _options: FlowsheetOptions;

  constructor(parent: DAXELMobile, data: QuickViewWidgetData) {
    const options = readFlowsheetOptions(data);
    super('DMFlowsheetQV', defaults, parent, data, options.field_list);
    this._options = options;
    this.init();
  }

  protected override _draw(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_flowsheet_quick_view', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { hours, rows } = flowsheet(this._data.data_element, this._options);
    return {
      list_headers: hours.map(hour => {
        const [date, time] = this._localDates(hour).split(' ');
        return { date, time };
      }),
      list_rows: rows.map(({ label, cells, separator }) => {
        const between = foreignMarkup(separator);
        return { label, list_cells: cells.map(values => ({ result: join(values, between) })) };
      }),
    };
  }
}

function join(values: string[], separator: MarkupPart) {
  return markup`${values.map((value, index) => (index === 0 ? value : [separator, value]))}`;
}
