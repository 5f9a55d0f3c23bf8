import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

const shown = (page: Page) => page.locator('.ui-active');
const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name });
const row = (page: Page, title: string) =>
  shown(page).locator('article:not([hidden])').filter({ hasText: title });

async function openSection(page: Page, name: string): Promise<void> {
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await button(page, 'Select a section').click();
  await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

test('subscriptions that are marked stay so while others are added, until the hospital has done it', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await openSection(page, 'Team');
  await row(page, 'Potassium').getByText('Criteria: critical;> 5.5').waitFor();
  await row(page, 'Critical chemistry').getByText('Activated at:').waitFor();
  await row(page, 'Hemoglobin').first().getByRole('checkbox').check();
  await button(page, 'Delete Potassium').click();
  await row(page, 'Potassium').waitFor({ state: 'hidden' });

  await button(page, 'New subscription').click();
  await button(page, 'Remove ABERNALD, ROSALIND').waitFor();
  await button(page, 'Select a clinical event').click();
  await shown(page).getByLabel('Starts With:').fill('sod');
  await button(page, 'Show Results').click();
  await button(page, /^Sodium/).waitFor();
  await checkPage(page, 'clinical-events');
  await button(page, /^Sodium/).click();
  await button(page, 'Set the alert criteria').click();
  await shown(page).getByRole('heading', { name: 'Sodium' }).waitFor();
  expect(await button(page, 'Confirm').isDisabled()).toBe(true);
  await shown(page).getByLabel('Less than', { exact: true }).check();
  await shown(page).getByLabel('Less than, value').fill('125');
  await button(page, 'Advanced').click();
  await shown(page).getByLabel('Decreases').check();
  await button(page, 'Confirm').click();
  await page.getByText('Please enter by how much the result has to change.').waitFor();
  await checkPage(page, 'alert-criteria');
  await shown(page).getByLabel('Decreases').uncheck();
  await button(page, 'Confirm').click();
  await button(page, 'Save Changes').waitFor();
  expect(await page.getByText('Please enter by how much').count()).toBe(0);
  await checkPage(page, 'new-subscription');
  hospital.fail('/subscription/create', { lost: true });
  await button(page, 'Save Changes').click();
  await row(page, 'Sodium').getByText('Criteria: < 125').waitFor();
  expect(await row(page, 'Potassium').count()).toBe(0);

  const lift = hospital.fail('/subscriptions/update', { refused: 'Locked' });
  await button(page, 'Save Changes').click();
  await page
    .getByText('Your changes may not have been saved')
    .or(page.getByText('SAVE ERROR'))
    .first()
    .waitFor();
  lift();
  await button(page, 'Save Changes').click();
  await page
    .getByText(/saved successfully|updated successfully/)
    .first()
    .waitFor();
  await checkPage(page, 'subscriptions');
  const deleted = hospital.received('/subscriptions/delete').map(({ subscriptions }) => subscriptions);
  expect(deleted).toEqual([[{ subscribe_id: 101 }], []]);
  const own = hospital.data.subscriptions.filter(it => it.sub_parent_entity_name === 'PRSNL_ID');
  expect(own.map(it => [it.parent_entity_desc, it.active_ind])).toEqual([
    ['Hemoglobin', 1],
    ['Sodium', 1],
  ]);
});

test('a result that is held down leads to the subscription to it, and the list of the chart shows the change', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await openSection(page, 'Clinical');
  const result = shown(page).locator('[data-event-cd]').filter({ hasText: '6.1' }).first();
  await result.scrollIntoViewIfNeeded();
  await result.click({ delay: 1500 });
  await page.getByRole('button', { name: 'Open Subscribe Dialog' }).click();
  await shown(page).getByText('You have already set an active subscription').waitFor();
  await shown(page).getByLabel('Greater than, value').fill('6');
  await shown(page).getByLabel('Greater than, value').blur();
  await button(page, 'Update').click();
  await page.getByText('The subscription was updated successfully.').waitFor();
  await button(page, 'Back').click();
  await button(page, 'Select a section').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Team', exact: true }).click();
  await row(page, 'Potassium').getByText('Criteria: critical;> 6').waitFor();
  expect(hospital.received('/subscriptions/update')).toHaveLength(1);
});
