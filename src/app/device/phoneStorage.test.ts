import { afterEach, expect, test } from 'vitest';
import { phoneStorage, takeOverStorage } from './phoneStorage';

const hiding = {
  selected_inbox_filter: 'CRITICAL_RESULT',
  k7r_task_list_filter_by_indicator: '2',
  k7r_dm_bypass_team_open_quickview_confirm_popup_dont_show_again: 'true',
} as const;
const keys = Object.keys(hiding) as (keyof typeof hiding)[];
const hidden = () => keys.filter(key => phoneStorage.getItem(key) !== null);

afterEach(() => localStorage.clear());

test.each([
  ['another user', 'k7r_dm_username', 'nurse'],
  ['the same name at another site', 'k7r_dm_site_code', 'NEWER'],
  ['who signs in after a crash has damaged the owner', 'k7r_dm_values_owner', '["demo'],
] as const)('%s finds nothing of what the user before has hidden', (_who, key, value) => {
  phoneStorage.setItem('k7r_dm_username', 'demo');
  phoneStorage.setItem('k7r_dm_site_code', 'DEMO');
  for (const key of keys) phoneStorage.setItem(key, hiding[key]); // by a version that noted no owner
  phoneStorage.setItem('k7r_pt_list_view_selected', 'NIGHT');
  takeOverStorage();
  expect(hidden()).toEqual(keys);

  phoneStorage.setItem(key, value);
  takeOverStorage();
  expect(hidden()).toEqual([]);
  expect(phoneStorage.getItem('k7r_pt_list_view_selected')).toBe('NIGHT');
});
