import type { DAXELMobile } from '../app/DAXELMobile';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import template from './DMHandoffProblemDiagnosisItem.html?raw';
import { type NotedData, NotedItem, type NotedOptions, notedDefaults } from './NotedItem';
import type { ProblemListEntry } from './resources';

interface ProblemItemData extends NotedData {
  /** "print=no": its whole list isn't printed. */
  value: string;
  data_element: ProblemListEntry;
}

const defaults: ComponentDefaults<DMHandoffProblemDiagnosisItem> = {
  ...notedDefaults,
  templates: { k7r_tpl_dm_handoff_problem_diagnosis_item: template },
};

export class DMHandoffProblemDiagnosisItem extends NotedItem<ProblemItemData> {
  constructor(
    parent: DAXELMobile,
    data: Omit<ProblemItemData, 'show_notes'>,
    options: ComponentOptions<NotedOptions>,
  ) {
    super('DMHandoffProblemDiagnosisItem', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_handoff_problem_diagnosis_item', view);
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { value, data_element, pending_change } = this._data;
    const { originating_display: first, display, code_vocab, code_display } = data_element;
    const name = first.trim() ? first : display;
    const hasBoth = name !== display && display.trim() !== '';
    const names = hasBoth ? `${first} (${display})` : name;
    const isUnprinted = value === 'print=no';
    return {
      name,
      code: hasBoth && `(${display.trim()})`,
      tooltip: `${names} ${code_vocab} ${code_display}`,
      is_unprinted: isUnprinted,
      is_printed: pending_change.dontprint !== 1 && !isUnprinted,
      ...this._noteOptions(name),
    };
  }

  _setupEvents(element: HTMLElement): void {
    this._followNote(element);
    const box = element.querySelector<HTMLInputElement>('input[type=checkbox]');
    box?.addEventListener('change', () => {
      this._data.pending_change.dontprint = box.checked ? 0 : 1;
      this._edited();
    });
  }
}
