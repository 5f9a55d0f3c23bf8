import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { observable } from '../framework';
import { signedInApp } from '../testing/signedInApp';
import { DMSelectProviderUtility } from './DMSelectProviderUtility';
import type { EntityToken } from './EntityToken';

test("the creator's own list holds who is chosen, each told by kind and id", async () => {
  const { app } = await signedInApp();
  const participant_list = observable<EntityToken[]>([
    { parent_entity_name: 'PROVIDER', parent_entity_id: 31, display_name: 'Ashgrove, Lena' },
    { parent_entity_name: 'TEAM', parent_entity_id: 31, display_name: 'Medicine Blue' },
  ]);
  const block = new DMSelectProviderUtility(app, { participant_list, show_required_particpant_legend: true });
  const caller = document.createElement('div');
  caller.className = 'ui-page';
  caller.append(block.render());
  app.openPage(caller);
  await page.getByRole('button', { name: 'Remove Ashgrove, Lena' }).click();
  expect(participant_list.map(({ parent_entity_name }) => parent_entity_name)).toEqual(['TEAM']);

  const search = page.getByLabelText('Search for Provider:');
  await page.getByRole('button', { name: 'Choose recipients' }).click();
  await search.fill('kest');
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Choose recipients' }).click();
  await expect.element(search).toHaveValue('kest');
  await page.getByRole('button', { name: 'Remove Medicine Blue' }).click();
  expect(participant_list).toHaveLength(1);
  await page.getByRole('checkbox', { name: /Kestrelby/ }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByRole('button', { name: 'Remove Kestrelby, Jun' })).toBeVisible();
  expect(participant_list).toHaveLength(1);
  await expect.element(page.getByText('Please include at least one participant.')).not.toBeInTheDocument();
});
