import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { signedInApp } from '../testing/signedInApp';
import { DMNotifySetEventCode } from './DMNotifySetEventCode';

test('the answer to an earlier search does not take the place of what was sought last', async () => {
  const { app, hospital } = await signedInApp();
  const search = new DMNotifySetEventCode(app, () => {});
  app.openPage(search.render(), null, true);
  const answer = await hospital.fail('/code_value/search', { silent: true, times: 1 });
  search.data.show_all_selected = true;
  const all = search._fnRunSearch();
  await expect.poll(() => hospital.received('/code_value/search')).toHaveLength(1);
  Object.assign(search.data, { show_all_selected: false, search_input: 'sod' });
  await search._fnRunSearch();
  await answer();
  await all;
  await expect.element(page.getByRole('button', { name: /^Sodium/ })).toBeVisible();
  expect(page.getByRole('button', { name: /^Potassium/ }).query()).toBeNull();
});

test("who searches by the phone's keyboard sees the results without it", async () => {
  const { app } = await signedInApp();
  app.openPage(new DMNotifySetEventCode(app, () => {}).render(), null, true);
  const field = page.getByLabelText('Starts With:');
  await userEvent.fill(field, 'sod');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: /^Sodium/ })).toBeVisible();
  await expect.element(field).not.toHaveFocus();
});
