import type { DAXELMobile } from '../app/DAXELMobile';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import './DMHandoffTLD.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import template from './DMHandoffTLD.html?raw';
import type { TubeLineDrainItem } from './resources';
import { readTubesLinesDrains, tubesLinesDrains } from './tubesLinesDrains';

interface TLDData extends PageComponentData {
  data_element: { list: TubeLineDrainItem[] };
}

const defaults: ComponentDefaults<DMHandoffTLD> = {
  templates: { k7r_tpl_dm_handoff_tld: template },
  data: { data_element: { list: [] } },
};

/** A patient's lines, tubes and drains, with what went through them in the last day. */
export class DMHandoffTLD extends ChartDisplay<TLDData> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffTLD', defaults, parent, data, options);
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const reply = await this._load(
      '_fetchTubesLinesDrains',
      '/pt_data/tubes_lines_drains/get',
      this._element,
    );
    if (reply) this.data.data_element = opaque({ list: readTubesLinesDrains(reply.list) });
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_tld', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { comp_def, data_element } = this._data;
    const { lines, tubes, drains } = tubesLinesDrains(data_element.list, this._localDates);
    return {
      header_title: comp_def.header_title,
      blocks: [
        { title: 'Lines', entries: lines, none: 'No active lines found.' },
        { title: 'Tubes', entries: tubes, none: 'No active tubes found.' },
        { title: 'Drains', entries: drains, none: 'No active drains found.' },
      ],
    };
  }
}
