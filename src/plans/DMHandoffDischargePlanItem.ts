import type { DAXELMobile } from '../app/DAXELMobile';
import { lockFields } from '../chart/lockFields';
import { onNewDay } from '../chart/onNewDay';
import { ComponentBase, type ComponentDefaults, type ComponentOptions } from '../framework';
import { _convertAsciiToChar } from '../records/storedText';
import template from './DMHandoffDischargePlanItem.html?raw';
import { plannedDate, type ServiceEdit, type StatusColour, statusColour } from './dischargePlan';
import type { DischargeServiceRecord } from './resources';
import './DMHandoffDischargePlanItem.css';

interface DisplayOptions {
  default_open_other_services_with_data: boolean;
  default_open_other_services_if_editable: boolean;
  default_open_other_services_always: boolean;
}

interface PlanItemData {
  data_element: DischargeServiceRecord;
  /** The plan's own record. */
  pending_change: ServiceEdit;
  disch_date_date: string;
  is_open: boolean;
}

interface PlanItemOptions {
  isReadOnly: boolean | undefined;
  onEdited(): void;
}

const states: Record<StatusColour, string> = {
  gray: 'No status for now',
  green: 'On time',
  red: 'Barriers',
  blue: 'The day has passed',
};

const defaults: ComponentDefaults<DMHandoffDischargePlanItem> = {
  templates: { k7r_tpl_dm_handoff_discharge_plan_item: template },
  uiBindings: { data_element: true, disch_date_date: true, 'pending_change.status_ind': true },
};

const choices = [
  { value: 1, label: 'Medically cleared' },
  { value: 0, label: 'Not cleared' },
  { value: 3, label: 'Barriers' },
];

/** In the words of the choices. */
export function clearanceOf(status: number): string {
  const shown = status === 2 ? 3 : status;
  return choices.find(({ value }) => value === shown)?.label ?? 'Not cleared';
}

let groups = 0;

/** One service of a discharge plan. */
export class DMHandoffDischargePlanItem extends ComponentBase<PlanItemData, PlanItemOptions> {
  /** Its own: a chart may lie over another one, and in a group only one choice is marked. */
  private readonly _group = ++groups;

  constructor(parent: DAXELMobile, data: PlanItemData, options: ComponentOptions<PlanItemOptions>) {
    super('DMHandoffDischargePlanItem', defaults, parent, data, options);
    this.init();
  }

  protected override _init(): void {
    onNewDay(this, () => this.redraw());
  }

  protected override _render(): HTMLElement {
    const view = this._buildDataOptionsTpl();
    const element = this.renderTemplate('k7r_tpl_dm_handoff_discharge_plan_item', view);
    this._setupEvents(element);
    return element;
  }

  protected override _afterRender(element: HTMLElement): void {
    if (this.options.isReadOnly) lockFields(element);
  }

  _buildDataOptionsTpl() {
    const { data_element, pending_change, disch_date_date, is_open } = this._data;
    const status = pending_change.status_ind;
    const colour = statusColour(data_element, status, plannedDate(disch_date_date));
    return {
      name: data_element.service_name,
      group: this._group,
      is_open,
      colour,
      state: states[colour],
      is_editable: data_element.edit_ind === 1,
      choices: choices.map(choice => ({ ...choice, checked: choice.label === clearanceOf(status) })),
      text: _convertAsciiToChar(data_element.value),
    };
  }

  _setupEvents(element: HTMLElement): void {
    element.addEventListener('toggle', () => {
      if (element instanceof HTMLDetailsElement) this._data.is_open = element.open;
    });
    element.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      this.data.pending_change.status_ind = Number(target.value);
      this.options.onEdited?.();
    });
  }
}

export function opensAtFirst(service: DischargeServiceRecord, options: DisplayOptions): boolean {
  return (
    service.my_service_ind === 1 ||
    options.default_open_other_services_always ||
    (options.default_open_other_services_with_data && service.value !== '') ||
    (options.default_open_other_services_if_editable && service.edit_ind === 1)
  );
}
