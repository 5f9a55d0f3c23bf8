import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults } from '../framework';
import { markup } from '../ui';
import template from './DMIOTableQV.html?raw';
import { type FluidRow, fluidRows } from './fluidColumns';
import { type FluidOptions, readFluidOptions } from './fluidOptions';
import { fluidHeadings, fluidsSince, type ShownFluidRow, shownFluids, shownVolume } from './fluidTable';
import { QuickViewWidget, type QuickViewWidgetData } from './QuickViewWidget';

const defaults: ComponentDefaults<DMIOTableQV> = {
  templates: { k7r_tpl_dm_intake_output_quick_view_table: template },
};

const rowClasses: Record<ShownFluidRow['level'], string> = {
  type: 'report_io_table_row_type k7r-dm-intake-output-quickview-row-total',
  category: 'report_io_table_row_category',
  event: 'report_io_table_row_event',
};

const indents = { type: markup``, category: markup`&nbsp;&nbsp;`, event: markup`&nbsp;&nbsp;&nbsp;&nbsp;` };

/** What went into the patient and came out, by day or by shift. */
export class DMIOTableQV extends QuickViewWidget {
  private readonly _options: FluidOptions;

  constructor(parent: DAXELMobile, data: QuickViewWidgetData) {
    super('DMIOTableQV', defaults, parent, data, [data.field]);
    this._options = readFluidOptions(data, parent.config.const_io_start_minutes);
    this.init();
  }

  protected override _draw(now: Date): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_intake_output_quick_view_table', this._buildDataOptionsTpl(now));
  }

  _buildDataOptionsTpl(now: Date) {
    const options = this._options;
    const entries = this._data.data_element.get(this._data.field)?.io ?? [];
    if (entries.length === 0)
      return { no_intakes_outputs_data: true, no_intakes_outputs_message: options.no_io_text };
    const rows = fluidRows(entries, options, now);
    const shown = shownFluids(rows, options).map(row => ({
      ...row,
      volumes: row.volumes.map(volume => shownVolume(volume, options)),
    }));
    return options.format === 'list'
      ? { intake_output_list: this._buildListIntakeOutput(shown) }
      : { intake_output_table: this._buildTableIntakeOutput(rows, shown, now) };
  }

  private _buildTableIntakeOutput(rows: FluidRow[], shown: ShownFluidRow[], now: Date) {
    const { custom_class, show_header, show_io_since, io_columns } = this._options;
    const headings = () =>
      fluidHeadings(rows, this._options, now, this._localDates).map(([first, ...more]) => ({
        header_text: markup`${first}${more.map(line => markup`<br>${line}`)}`,
      }));
    return {
      custom_class,
      has_label: io_columns.some(column => column.class === 'LABEL'),
      total_columns: io_columns.length,
      header: show_header && {
        io_since: show_io_since && `IO Since: ${fluidsSince(rows, this._localDates)}`,
        list_cells: headings(),
      },
      list_rows: shown.map(({ level, label, volumes }) => ({
        row_class: rowClasses[level],
        indent: indents[level],
        label,
        list_cells: volumes.map(volume => ({ volume })),
      })),
    };
  }

  private _buildListIntakeOutput(shown: ShownFluidRow[]) {
    const { custom_class, show_label, format_list_delimiter } = this._options;
    return {
      custom_class,
      show_label,
      list_rows: shown.map(({ level, label, volumes }) => ({
        row_class: level === 'type' ? 'report_io_list_item_type' : '',
        label,
        volumes: markup`${volumes.map((volume, index) => (index === 0 ? volume : markup`&nbsp;${format_list_delimiter}&nbsp;${volume}`))}`,
      })),
    };
  }
}
