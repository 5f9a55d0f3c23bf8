import { beforeEach, expect, test } from 'vitest';
import type { SiteConfig } from '../app/session/sessionResources';
import { readOptions, storeOptions } from './options';

beforeEach(() => localStorage.clear());

const usual = {
  auto_toggle_day_night: true,
  day_shift_start: '07:00 AM',
  night_shift_start: '07:00 PM',
  show_admit_reason: false,
  show_task_list_day: false,
  max_number_of_tasks_day: 3,
  show_acuity_day: false,
  show_discharge_day: true,
  show_task_list_night: true,
  max_number_of_tasks_night: 5,
  show_acuity_night: true,
  show_discharge_night: false,
};

test('what is stored comes before what the site wants, and that before the usual', () => {
  expect(readOptions(localStorage, {})).toEqual(usual);
  const site = { const_mobile_day_acuity_ind: 1, const_mobile_day_dcplan_ind: 0 } as const;
  expect(readOptions(localStorage, site)).toEqual({
    ...usual,
    show_acuity_day: true,
    show_discharge_day: false,
  });

  localStorage.setItem('k7r_dm_options_menu_show_acuity_day', 'false');
  localStorage.setItem('k7r_dm_options_menu_max_number_of_tasks_day', 'many');
  localStorage.setItem('k7r_dm_options_menu_shift_hour_start_night', '');
  expect(readOptions(localStorage, site)).toEqual({ ...usual, show_discharge_day: false });
});

test('a setting that a site stores as a text, or leaves empty, is understood', () => {
  const site = {
    const_mobile_day_acuity_ind: '1',
    const_mobile_day_dcplan_ind: null,
  } as unknown as SiteConfig;
  expect(readOptions(localStorage, site)).toEqual({ ...usual, show_acuity_day: true });
});

test('options are read back as they were stored', () => {
  const options = {
    ...usual,
    show_admit_reason: true,
    max_number_of_tasks_night: 10,
    day_shift_start: '06:45 AM',
  };
  storeOptions(localStorage, options);
  expect(localStorage.getItem('k7r_dm_options_menu_shift_hour_start_day')).toBe('06:45 AM');
  expect(readOptions(localStorage, {})).toEqual(options);
});
