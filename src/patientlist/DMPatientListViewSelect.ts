import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import type { MediatorHandlers } from '../app/MediatorEvents';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { openMenu } from '../ui';
import { DMPatientListOptionsMenu } from './DMPatientListOptionsMenu';
import template from './DMPatientListViewSelect.html?raw';
import type { OptionMenuConfig } from './options';
import { choiceTime, chooseView, isListView, type ListView, type Shift } from './views';

const views: { view: ListView; label: string; icon: string }[] = [
  { view: 'Day', label: 'Day View', icon: 'sun' },
  { view: 'Night', label: 'Night View', icon: 'moon' },
  { view: 'Task List', label: 'Task List View', icon: 'tasks' },
];

const storage = { view: 'k7r_pt_list_view_selected', time: 'k7r_pt_list_view_selected_time' } as const;

export interface ViewSelectData {
  option_menu_config: OptionMenuConfig;
  view_selected: ListView | null;
  /** When the view was last chosen by hand. */
  view_selected_time: string | null;
  current_shift: Shift | null;
}

const defaults: ComponentDefaults<DMPatientListViewSelect> = {
  templates: { k7r_tpl_dm_patient_list_view_select: template },
  initList: [{ method: '_autoToggleDayNightFlexing' }],
  uiBindings: { view_selected: true },
  data: { view_selected: null, view_selected_time: null, current_shift: null },
};

/** The choice between the Day, Night and Task List views, by hand or by the shift. */
export class DMPatientListViewSelect extends ComponentBase<ViewSelectData> {
  constructor(parent: DAXELMobile, data: Pick<ViewSelectData, 'option_menu_config'>) {
    super('DMPatientListViewSelect', defaults, parent, data);
    const handlers: MediatorHandlers = {
      onOptionMenuConfigUpdated: options => {
        this.data.option_menu_config = options;
        this._autoToggleDayNightFlexing();
      },
    };
    parent.mediator.add('DMPatientListViewSelect', handlers, this);
    this.init();
  }

  _autoToggleDayNightFlexing(resolve?: Resolve): void {
    const { view_selected, view_selected_time, option_menu_config } = this._data;
    const stored = phoneStorage.getItem(storage.view);
    const { view, current_shift, forgetTime } = chooseView(
      view_selected ?? (isListView(stored) ? stored : null),
      view_selected_time ?? phoneStorage.getItem(storage.time),
      option_menu_config,
      new Date(),
    );
    if (forgetTime) phoneStorage.removeItem(storage.time);
    this.data.current_shift = current_shift;
    this._updateView(view);
    resolve?.();
  }

  protected override _render(): HTMLElement {
    const { view_selected: view } = this._data;
    const icon = views.find(choice => choice.view === view)?.icon;
    const button = this.renderTemplate('k7r_tpl_dm_patient_list_view_select', { view_selected: view, icon });
    button.addEventListener('click', () => this._openMenu(button));
    return button;
  }

  private _updateView(view: ListView): void {
    if (view === this._data.view_selected) return;
    this.data.view_selected = view;
    phoneStorage.setItem(storage.view, view);
    this.parent.mediator.broadcast('PatientListViewUpdated', [view]);
  }

  private _openMenu(button: HTMLElement): void {
    const entries = views.map(({ view, label, icon }) => ({
      label,
      icon,
      isCurrent: view === this._data.view_selected,
      act: () => this._choose(view),
    }));
    const options = { icon: 'gear', label: 'Options', act: () => this._openOptions() };
    openMenu([...entries, options], { at: button, label: 'Views' });
  }

  private _choose(view: ListView): void {
    if (view === this._data.view_selected) return;
    const time = choiceTime(new Date());
    this.data.view_selected_time = time;
    phoneStorage.setItem(storage.time, time);
    const uncover = this.parent.showLoad();
    // The menu goes first: a long list takes a moment to draw.
    this.timeout(() => {
      this._updateView(view);
      uncover();
    }, 50);
  }

  private _openOptions(): void {
    this.parent.showDialog(new DMPatientListOptionsMenu(this.parent, this._data.option_menu_config).render());
  }
}
