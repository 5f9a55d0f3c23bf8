import type { DAXELMobile } from '../app/DAXELMobile';
import { isRecord, parseJson, recordOf, textOf } from '../app/requests/reading';
import { tellSideways } from '../app/text/tellSideways';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { parseOptions } from './componentOptions';
import './DMHandoffIntakeOutput.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import template from './DMHandoffIntakeOutput.html?raw';
import {
  type FluidConfig,
  fluidBalance,
  type IntakeOutputCategory,
  type IntakeOutputEntry,
  readCategories,
  readEntries,
  readFluidConfig,
  readFluidLayout,
} from './fluidBalance';

interface IntakeOutputData extends PageComponentData {
  config: FluidConfig;
  inbound: IntakeOutputEntry[];
  cat: IntakeOutputCategory[];
}

const defaults: ComponentDefaults<DMHandoffIntakeOutput> = {
  templates: { k7r_tpl_dm_intake_output: template },
  data: { inbound: [], cat: [] },
};

/** What went into a patient and came out, by shift and by day. */
export class DMHandoffIntakeOutput extends ChartDisplay<IntakeOutputData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffIntakeOutput', defaults, parent, data, options);
    this._data.config = readFluidConfig({}, readFluidLayout(parseOptions(data.comp_def)));
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const reply = await this._load('_fetchIntakeOutputData', '/pt_data/intake_output/get', this._patient);
    if (!reply) return;
    const text = textOf(recordOf(reply.options).user_config_json).trim();
    const layout = text ? parseJson(text) : {};
    if (!isRecord(reply.options) || !isRecord(layout)) {
      console.error("The layout of the fluid balance can't be read");
      this.data.api_error = true;
      return;
    }
    if (text) {
      const settings = { ...parseOptions(this._data.comp_def), ...layout };
      this.data.config = readFluidConfig(reply.options, readFluidLayout(settings));
    }
    this.data.inbound = opaque(readEntries(reply.data));
    this.data.cat = opaque(readCategories(reply.cat));
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_intake_output', this._buildDataOptionsTpl());
    this._setupEvents(element);
    return element;
  }

  /** A finger that moves the grid sideways opens no panel of the page. */
  _setupEvents(element: HTMLElement): void {
    const grid = element.querySelector<HTMLElement>('.k7r-dm-fluids-grid');
    if (!grid) return;
    grid.addEventListener('pointerdown', press => press.stopPropagation());
    tellSideways(grid);
  }

  _buildDataOptionsTpl() {
    const { comp_def, inbound, cat, config } = this._data;
    const { columns, rows } = fluidBalance({ entries: inbound, categories: cat }, config, new Date());
    return {
      header_title: comp_def.header_title,
      header_table: columns.map(column => ({
        ...column,
        shift_date: this._localDates(column.shift_date),
      })),
      body_table: rows.map(({ values, ...row }) => ({
        ...row,
        cells: columns.map(({ is_cell_total }, index) => ({ value: values[index], is_total: is_cell_total })),
      })),
    };
  }
}
