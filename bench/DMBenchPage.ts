import type { DAXELMobile } from '../src/app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../src/framework';
import { type BenchRow, DMBenchRow } from './DMBenchRow';

interface BenchPage {
  title: string;
  rows: BenchRow[];
}

const defaults: ComponentDefaults = {
  templates: {
    page: `
      <div class="ui-page">
        <header class="ui-header"><h1 class="title">{{title}}</h1></header>
        <main class="ui-content"><ul><bench-rows></bench-rows></ul></main>
      </div>`,
  },
  uiBindings: { title: ['.title'], rows: true },
};

/** A page with a heading and many rows, each a component. */
export class DMBenchPage extends ComponentBase<BenchPage> {
  constructor(parent: DAXELMobile, data: BenchPage) {
    super('DMBenchPage', defaults, parent, data);
    this.init();
  }

  override _render(): HTMLElement {
    const element = this.renderTemplate('page', this._data);
    this.fillSlot(element, 'bench-rows', () => this._data.rows.map(row => new DMBenchRow(this.parent, row)));
    return element;
  }
}
