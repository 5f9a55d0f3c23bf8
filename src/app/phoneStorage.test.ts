import { afterEach, expect, test } from 'vitest';
import { phoneStorage, takeOverStorage } from './phoneStorage';

afterEach(() => localStorage.clear());

test.each([
  ['another user', 'k7r_dm_username', 'nurse'],
  ['the same name at another site', 'k7r_dm_site_code', 'NEWER'],
] as const)('%s finds nothing of what hid rows from the user before', (_who, key, value) => {
  phoneStorage.setItem('k7r_dm_username', 'demo');
  phoneStorage.setItem('k7r_dm_site_code', 'DEMO');
  takeOverStorage();
  phoneStorage.setItem('selected_inbox_filter', 'CRITICAL_RESULT');
  phoneStorage.setItem('k7r_pt_list_view_selected', 'NIGHT');
  takeOverStorage();
  expect(phoneStorage.getItem('selected_inbox_filter')).toBe('CRITICAL_RESULT');

  phoneStorage.setItem(key, value);
  takeOverStorage();
  expect(phoneStorage.getItem('selected_inbox_filter')).toBeNull();
  expect(phoneStorage.getItem('k7r_pt_list_view_selected')).toBe('NIGHT');
});
