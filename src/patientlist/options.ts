import { isOn, isUnset } from '../app/requests/reading';
import type { SiteConfig } from '../app/session/sessionResources';

/** How this phone shows the patient list. */
export interface OptionMenuConfig {
  auto_toggle_day_night: boolean;
  /** "07:00 AM" */
  day_shift_start: string;
  night_shift_start: string;
  show_admit_reason: boolean;
  show_task_list_day: boolean;
  max_number_of_tasks_day: number;
  show_acuity_day: boolean;
  show_discharge_day: boolean;
  show_task_list_night: boolean;
  max_number_of_tasks_night: number;
  show_acuity_night: boolean;
  show_discharge_night: boolean;
}

const prefix = 'k7r_dm_options_menu_';

const storedNames: Readonly<Record<string, string>> = {
  day_shift_start: 'shift_hour_start_day',
  night_shift_start: 'shift_hour_start_night',
};

const storageKey = (option: string) => prefix + (storedNames[option] ?? option);

/** What is stored on the phone, else what the site wants, else the usual. */
export function readOptions(storage: Pick<Storage, 'getItem'>, config: SiteConfig): OptionMenuConfig {
  const stored = (option: keyof OptionMenuConfig) => storage.getItem(storageKey(option));
  const flag = (option: keyof OptionMenuConfig, otherwise: boolean) => {
    const text = stored(option);
    return text === null ? otherwise : text === 'true';
  };
  const count = (option: keyof OptionMenuConfig, otherwise: number) =>
    Number.parseInt(stored(option) ?? '', 10) || otherwise;
  const siteFlag = (value: unknown, otherwise: boolean) => (isUnset(value) ? otherwise : isOn(value));

  return {
    auto_toggle_day_night: flag('auto_toggle_day_night', true),
    day_shift_start: stored('day_shift_start') || '07:00 AM',
    night_shift_start: stored('night_shift_start') || '07:00 PM',
    show_admit_reason: flag(
      'show_admit_reason',
      siteFlag(config.const_show_daxel_mobile_admin_reason, false),
    ),
    show_task_list_day: flag('show_task_list_day', false),
    max_number_of_tasks_day: count('max_number_of_tasks_day', 3),
    show_acuity_day: flag('show_acuity_day', siteFlag(config.const_mobile_day_acuity_ind, false)),
    show_discharge_day: flag('show_discharge_day', siteFlag(config.const_mobile_day_dcplan_ind, true)),
    show_task_list_night: flag('show_task_list_night', true),
    max_number_of_tasks_night: count('max_number_of_tasks_night', 5),
    show_acuity_night: flag('show_acuity_night', siteFlag(config.const_mobile_night_acuity_ind, true)),
    show_discharge_night: flag('show_discharge_night', siteFlag(config.const_mobile_night_dcplan_ind, false)),
  };
}

export function storeOptions(storage: Pick<Storage, 'setItem'>, options: OptionMenuConfig): void {
  for (const [option, value] of Object.entries(options)) storage.setItem(storageKey(option), String(value));
}
