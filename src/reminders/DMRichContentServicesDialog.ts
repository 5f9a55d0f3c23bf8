import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { mayBeDone } from '../app/requests/journal';
import { numberOf, textOf } from '../app/requests/reading';
import { store, tellUndone } from '../app/requests/store';
import { siteGround } from '../app/text/siteGround';
import { tellSideways } from '../app/text/tellSideways';
import { ComponentBase, type ComponentDefaults, type Resolve, watch } from '../framework';
import { showPatient } from '../messagecenter/showPatient';
import { screenClass } from '../start';
import { onActions, onTap, pages } from '../ui';
import './DMRichContentServicesDialog.css';
import template from './DMRichContentServicesDialog.html?raw';
import { ReminderActions } from './ReminderActions';
import type { ReminderRecord } from './records';
import { isValidTemplate, type RichContent, relabel, transformTemplate } from './richContent';
import { taskDateOf } from './taskDate';
import { aboutOf, maybeAdded, named } from './texts';

interface RichContentData {
  is_loaded: boolean;
}

const defaults: ComponentDefaults<DMRichContentServicesDialog> = {
  templates: { k7r_tpl_dm_inbox_rcs_dialog: template },
  initList: [{ method: '_fetchRCSTemplate', blocks: false }],
  uiBindings: { is_loaded: ['.ui-content', '.ui-footer'] },
  data: { is_loaded: false },
};

/** What a wide table moves in. */
const mayScroll = '.k7r-dm-rcs-viewer-content, .rcs_main_section, .rcs_bubble';

/** The page that a site has written about an alert, in place of the standard view. */
export class DMRichContentServicesDialog extends ComponentBase<RichContentData> {
  private readonly _actions: ReminderActions;
  private _content: RichContent | undefined;

  /** It works on the alert's own record. */
  constructor(
    parent: DAXELMobile,
    private readonly _reminder: ReminderRecord,
  ) {
    super('DMRichContentServicesDialog', defaults, parent);
    this._actions = new ReminderActions(parent, _reminder, {
      className: this.className,
      taskTextOf: reminder => aboutOf(parent, reminder),
    });
    const { person_id, encntr_class, display_name: person_name } = _reminder.regarding;
    if (person_id) showPatient(this, { person_id, encntr_id: this._encounter, encntr_class, person_name });
    watch(_reminder, ([change]) => change && this._relabel(change.path), this);
    this.init();
  }

  async _fetchRCSTemplate(resolve: Resolve): Promise<void> {
    const { reminder_id, subscribe } = this._reminder;
    const reply = await tryAsk(this, '_fetchRCSTemplate', '/reminder/rcs/content/get', {
      reminder_id,
      source_type: subscribe.rcs_source_type,
      ccl_subroutine: subscribe.rcs_ccl_subroutine,
      base64_ind: 1,
    });
    const text = decode(textOf(reply?.content));
    if (text && isValidTemplate(text)) {
      this._content = transformTemplate(this.parent, text, this._reminder);
      this.data.is_loaded = true;
    } else this._openStandard();
    resolve();
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_inbox_rcs_dialog', {
      title: this._reminder.reminder_title,
      content: this._content,
      ground: siteGround(this._content?.body),
    });
    for (const box of page.querySelectorAll<HTMLElement>(mayScroll)) tellSideways(box);
    onActions(page, { back: () => this.parent.goBack() });
    onTap(page, (_, button) => void this._act(button), { on: 'button[rcs_action]' });
    for (const button of page.querySelectorAll('button[rcs_action="add_order"]'))
      if (mayBeDone('/pt_data/order/add', this._orderId(button))) button.toggleAttribute('disabled', true);
    return page;
  }

  /** Who has turned to another page meanwhile keeps it. */
  private _openStandard(): void {
    const isOnScreen = this.jqDom === pages.active;
    this.parent.closePage(this.jqDom);
    if (isOnScreen) this.parent.mediator.broadcast('OpenStandardRemimnderDialog', [this._reminder]);
  }

  private get _encounter(): number {
    const { encntr_id, parent_entity_id } = this._reminder.regarding;
    return encntr_id || parent_entity_id;
  }

  private _openChart(): void {
    const { person_id, encntr_class } = this._reminder.regarding;
    const OpenHandoffUtility = screenClass('DMOpenHandoffUtility');
    const visit = { person_id, encntr_id: this._encounter, encntr_class };
    void new OpenHandoffUtility(this.parent, visit).openHandoffPage();
  }

  private _act(button: HTMLElement): void {
    const { _actions: actions, _reminder: reminder } = this;
    const { dismissed_ind, followup_tag_ind, read_ind, mute_ind, subscribe } = reminder;
    const effects: Partial<Record<string, () => unknown>> = {
      back: () => this.parent.goBack(),
      quickview: () => this._openChart(),
      add_task: () => this._addTask(button),
      history: () => actions.openHistory(),
      dismiss: () => actions.setDismissed(dismissed_ind !== 1),
      follow_up: () => actions.setFollowUp(followup_tag_ind !== 1),
      read: () => actions.setRead(read_ind !== 1, { isAsked: true }),
      mute: () => (mute_ind === 1 ? actions.endMute() : actions.mute(subscribe.parent_entity_desc)),
      forward: () => actions.forward(),
      acknowledge: () => actions.acknowledge('CLINICAL-VIEWER'),
      reject: () => actions.reject('CLINICAL-VIEWER'),
      add_order: () => this._placeOrder(button),
    };
    const action = button.getAttribute('rcs_action') ?? '';
    if (['quickview', 'add_order'].includes(action) && !this._encounter)
      this.parent.showNotification('This alert is about no patient.', { type: 'warning' });
    else effects[action]?.();
  }

  /** What it does next, also when the state has changed elsewhere. */
  private _relabel(path: string): void {
    for (const button of this.jqDom.querySelectorAll('[rcs_action]')) relabel(button, path, this._reminder);
  }

  private _addTask(button: HTMLElement): void {
    const own = (name: string) => button.getAttribute(`rcs_task_${name}`) || undefined;
    this._actions.addTask({
      task_desc: own('description'),
      task_team: own('team'),
      task_day_night: own('day_night'),
      task_date: taskDateOf(own('date')),
    });
  }

  private _orderId(button: Element): string {
    const details = ['rcs_order_synonym', 'rcs_order_details'].map(name => button.getAttribute(name));
    return [this._encounter, ...details].join(' ');
  }

  /** A button that may have placed its order stays disabled, also when the page is opened again. */
  private async _placeOrder(button: HTMLElement): Promise<void> {
    const { parent } = this;
    const { person_id, encntr_class, display_name } = this._reminder.regarding;
    const request = {
      person_id,
      encntr_id: this._encounter,
      encntr_class,
      details: button.getAttribute('rcs_order_details') ?? '',
      synonym_id: Math.trunc(numberOf(button.getAttribute('rcs_order_synonym'))),
    };
    button.toggleAttribute('disabled', true);
    const storing = store(this, '_placeOrder', '/pt_data/order/add', request, {
      items: [{ id: this._orderId(button), name: display_name }],
      needsStatus: true,
    });
    const { isDone, items } = await parent.coverWhile(storing, this.jqDom);
    const untilRead = this.signal.aborted;
    if (isDone)
      parent.showNotification(named(display_name, 'Order placed successfully.'), { type: 'success' });
    else if (items[0]?.outcome === 'refused') {
      tellUndone(parent, 'Failed to add the order.', items, false, untilRead);
      button.toggleAttribute('disabled', false);
    } else
      parent.showNotification(named(display_name, maybeAdded('order')), {
        type: 'error',
        timeout: 8000,
        untilRead,
      });
  }
}

/** Each byte is one character. */
function decode(base64: string): string {
  try {
    return atob(base64);
  } catch {
    return '';
  }
}
