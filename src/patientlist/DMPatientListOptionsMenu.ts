import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage } from '../app/device/phoneStorage';
import { part } from '../app/pages/part';
import { renderTemplate } from '../framework';
import { dialogPage } from '../ui';
import './DMPatientListOptionsMenu.css';
import template from './DMPatientListOptionsMenu.html?raw';
import { type OptionMenuConfig, storeOptions } from './options';

const hours = ['12', '01', '02', '03', '04', '05', '06', '07', '08', '09', '10', '11'];
const quarters = ['00', '15', '30', '45'];

/** Every quarter of an hour of one half of the day, up to the first of the other. */
function shiftHours(half: 'AM' | 'PM'): string[] {
  const times = hours.flatMap(hour => quarters.map(minutes => `${hour}:${minutes} ${half}`));
  return [...times, half === 'AM' ? '12:00 PM' : '12:00 AM'];
}

const taskCounts = [2, 3, 4, 5, 6, 7, 8, 9, 10];

/** The entries of a list; the current value is among them even where it isn't offered. */
function entries<V extends string | number>(offered: V[], current: V) {
  const values = offered.includes(current) ? offered : [current, ...offered];
  return values.map(value => ({
    value,
    label: value === '' ? 'Night view starts at:' : value,
    selected: value === current,
  }));
}

/** What this phone's Day and Night views show, and when one gives way to the other. */
export class DMPatientListOptionsMenu {
  constructor(
    readonly parent: DAXELMobile,
    private readonly _options: Readonly<OptionMenuConfig>,
  ) {}

  /** A dialog page, for `showDialog`. */
  render(): HTMLElement {
    const form = renderTemplate(template, this._buildDataOptionsTpl()).toElement();
    form.addEventListener('submit', event => {
      event.preventDefault();
      this._save(form);
    });
    form.querySelector('[data-cancel]')?.addEventListener('click', () => this.parent.goBack());
    return dialogPage({ title: 'Options Menu' }, form);
  }

  _buildDataOptionsTpl() {
    const options = this._options;
    return {
      ...options,
      shifts: [
        {
          name: 'day_shift_start',
          label: 'Day shift starts at',
          times: entries(shiftHours('AM'), options.day_shift_start),
        },
        {
          name: 'night_shift_start',
          label: 'Night shift starts at',
          times: entries(['', ...shiftHours('PM')], options.night_shift_start),
        },
      ],
      views: [
        {
          view: 'day',
          title: 'Day View Preferences',
          tasks: options.show_task_list_day,
          counts: entries(taskCounts, options.max_number_of_tasks_day),
          acuity: options.show_acuity_day,
          discharge: options.show_discharge_day,
        },
        {
          view: 'night',
          title: 'Night View Preferences',
          tasks: options.show_task_list_night,
          counts: entries(taskCounts, options.max_number_of_tasks_night),
          acuity: options.show_acuity_night,
          discharge: options.show_discharge_night,
        },
      ],
    };
  }

  private _save(form: HTMLElement): void {
    const isOn = (name: keyof OptionMenuConfig) =>
      part(form, `input[name=${name}]`, HTMLInputElement).checked;
    const chosen = (name: keyof OptionMenuConfig) =>
      part(form, `select[name=${name}]`, HTMLSelectElement).value;
    const options: OptionMenuConfig = {
      auto_toggle_day_night: isOn('auto_toggle_day_night'),
      day_shift_start: chosen('day_shift_start'),
      night_shift_start: chosen('night_shift_start'),
      show_admit_reason: isOn('show_admit_reason'),
      show_task_list_day: isOn('show_task_list_day'),
      max_number_of_tasks_day: Number(chosen('max_number_of_tasks_day')),
      show_acuity_day: isOn('show_acuity_day'),
      show_discharge_day: isOn('show_discharge_day'),
      show_task_list_night: isOn('show_task_list_night'),
      max_number_of_tasks_night: Number(chosen('max_number_of_tasks_night')),
      show_acuity_night: isOn('show_acuity_night'),
      show_discharge_night: isOn('show_discharge_night'),
    };
    storeOptions(phoneStorage, options);
    this.parent.goBack();
    this.parent.mediator.broadcast('OptionMenuConfigUpdated', [options]);
  }
}
