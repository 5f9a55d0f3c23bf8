import type { DAXELMobile } from '../app/DAXELMobile';
import { blockEnter } from '../chart/blockEnter';
import type { RowOptions } from '../chart/EditableRows';
import { textIn } from '../chart/textIn';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import template from './DMHandoffIssuePlanListItem.html?raw';
import { type IssueRow, type IssueText, issueTexts } from './issueRows';
import { moveByGrip } from './moveByGrip';

interface IssueOptions extends RowOptions {
  showTask: boolean;
  showContingency: boolean;
  /** The list's rows on screen. */
  rows(): HTMLElement[];
  onMoved(from: number, to: number): void;
}

const limits: Record<IssueText, number> = { issue: 50, plan: 250, task: 250, contingency: 250 };

const defaults: ComponentDefaults<DMHandoffIssuePlanListItem> = {
  templates: { k7r_tpl_dm_handoff_issue_plan_item: template },
  // What others have changed: the user's own edits are on screen already.
  uiBindings: {
    check: ['input'],
    issue: ['textarea[name=issue]'],
    plan: ['textarea[name=plan]'],
    task: ['textarea[name=task]'],
    contingency: ['textarea[name=contingency]'],
  },
};

/** One issue. It writes into its list's own record. */
export class DMHandoffIssuePlanListItem extends ComponentBase<IssueRow, IssueOptions> {
  constructor(parent: DAXELMobile, data: IssueRow, options: ComponentOptions<IssueOptions>) {
    super('DMHandoffIssuePlanListItem', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_issue_plan_item', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { issue, check, plan, task, contingency } = this._data;
    const { showTask, showContingency } = this.options;
    return {
      is_printed: check === 'checked',
      issue,
      texts: [
        { name: 'plan', label: 'Plan:', text: plan },
        ...(showTask ? [{ name: 'task', label: 'Task:', text: task }] : []),
        ...(showContingency ? [{ name: 'contingency', label: 'Cont:', text: contingency }] : []),
      ],
    };
  }

  _setupEvents(element: HTMLElement): void {
    const edited = () => this.options.onEdited?.();
    const { rows, onMoved, isReadOnly } = this.options;
    const grip = element.querySelector<HTMLElement>('[data-grip]');
    if (grip && rows && onMoved && !isReadOnly) moveByGrip(grip, element, { rows, onMoved });
    const box = element.querySelector<HTMLInputElement>('input[type=checkbox]');
    box?.addEventListener('change', () => {
      this._data.check = box.checked ? 'checked' : '';
      edited();
    });
    for (const type of issueTexts) {
      const area = element.querySelector<HTMLTextAreaElement>(`textarea[name=${type}]`);
      if (type === 'issue' && area) blockEnter(area);
      area?.addEventListener('input', () => {
        this._data[type] = textIn(area, limits[type]);
        edited();
      });
    }
    element.querySelector('[data-delete]')?.addEventListener('click', () => this.options.onDeleted?.());
  }
}
