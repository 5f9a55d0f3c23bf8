import type { DAXELMobile } from '../src/app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../src/framework';

export interface BenchRow {
  name: string;
  room: string;
  taps: number;
}

export const rowTemplate = `
  <li class="ui-row">
    <button class="name">{{name}}</button>
    <span class="room">{{room}}</span>
    <input class="done" type="checkbox" aria-label="Done">
    <button class="more">More</button>
  </li>`;

const defaults: ComponentDefaults = {
  templates: { row: rowTemplate },
  uiBindings: { name: true, room: ['.room'] },
};

/** A row as the lists have them: a template, an observed record and three handlers. */
export class DMBenchRow extends ComponentBase<BenchRow> {
  constructor(parent: DAXELMobile, data: BenchRow) {
    super('DMBenchRow', defaults, parent, data);
    this.init();
  }

  override _render(): HTMLElement {
    const element = this.renderTemplate('row', this._data);
    for (const control of ['.name', '.done', '.more']) {
      element.querySelector(control)?.addEventListener('click', () => this.data.taps++);
    }
    return element;
  }
}
