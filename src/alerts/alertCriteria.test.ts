import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { eventCode, kinds } from '../../demo/hospital/results';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
import { markup } from '../ui';
import { DMNotifySetAlertCriteriaDialog } from './DMNotifySetAlertCriteriaDialog';

async function openCriteria(
  kind = 'CHEM_K',
  patient = { person_id: 5103, encntr_id: 6103 },
  options?: object,
) {
  const { app, hospital } = await signedInApp();
  const answer = { status: 200, body: { status: 'OK', data: { k7r_data_out: options } } };
  if (options) await hospital.fail('/subscription/options/get', answer);
  app.openPage(markup`<div class="ui-page"><h1>Chart</h1></div>`.toElement());
  const result = kinds.find(({ event }) => event === kind);
  if (!result) throw new Error(`The hospital has no ${kind}`);
  const parent_entity_id = eventCode(result);
  const open = () => {
    const dialog = new DMNotifySetAlertCriteriaDialog(app, {
      ...patient,
      subscription: { triggers: [{ parent_entity_id }] },
      fnCallback: null,
      is_from_taphold: true,
    });
    app.openPage(dialog.render(), null, true);
  };
  open();
  return { hospital, parent_entity_id, open };
}

test('who goes back from criteria that were not saved reads that they are lost; who cancels them knows', async () => {
  const { open } = await openCriteria();
  const hint = page.getByText(/You left the alert criteria of Potassium before/);
  await page.getByLabelText('High').click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByRole('heading', { name: 'Chart' })).toBeVisible();
  expect(hint.query()).toBeNull();
  open();
  await page.getByLabelText('High').click();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(hint).toBeVisible();
});

test('a first subscription to a result is made, and only with a threshold that has been seen', async () => {
  const { hospital, parent_entity_id } = await openCriteria();
  await expect.element(page.getByRole('heading', { name: 'CALDERWICK, IMOGEN' })).toBeVisible();
  const save = page.getByRole('button', { name: 'Save' });
  const threshold = page.getByLabelText('Greater than, value');
  await userEvent.click(page.getByLabelText('Greater than', { exact: true }));
  await expect.element(save).toBeEnabled();
  await userEvent.fill(threshold, '5;5');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please enter a number.');
  await userEvent.click(save, { force: true }); // as a finger does that goes from the field to the button
  await expect.element(threshold).toHaveValue('5;5');
  await userEvent.click(page.getByLabelText('High'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please enter a number.');
  await expect.element(save).toBeDisabled();
  await userEvent.click(page.getByLabelText('High'));
  expect(await hospital.received('/subscription/create')).toEqual([]);

  await userEvent.fill(threshold, '5,5');
  await hospital.fail('/subscription/create', { refused: 'No <b>more</b> alerts', times: 1 });
  await userEvent.click(save);
  await expect.element(page.getByText('new subscription. No <b>more</b> alerts')).toBeVisible();

  await hospital.fail('/subscription/create', { lost: true });
  const reconnect = await hospital.fail('/subscription/options/get', { cut: true });
  await userEvent.click(save);
  await expect.element(page.getByText('verify your internet connection')).toBeVisible();
  await reconnect();
  await userEvent.click(save);
  await expect.element(page.getByText('The subscription was added successfully.')).toBeVisible();
  const [, created, ...more] = await hospital.received('/subscription/create');
  expect(created).toMatchObject({
    parent_entity_id,
    encntr_id: 6103,
    filters: [{ type: 'GREATER_THAN', value: 5.5 }],
  });
  expect(more).toEqual([]); // what is there is not added again
});

test('a number that is typed is wanted, unless everything is told anyway', async () => {
  const { hospital } = await openCriteria();
  const above = page.getByLabelText('Greater than, value');
  const all = page.getByLabelText('All Potassium results');
  await all.click();
  await above.fill('6');
  await expect.element(all).toBeChecked();
  await page.getByLabelText('Critical').click();
  await above.fill('5.5');
  await expect.element(page.getByLabelText('Greater than', { exact: true })).toBeChecked();
  await above.fill('٥٫٧'); // from an Arabic keyboard
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByText('The subscription was added successfully.')).toBeVisible();
  expect(await hospital.received('/subscription/create')).toMatchObject([
    { filters: [{ type: 'CRITICAL' }, { type: 'GREATER_THAN', value: 5.7 }] },
  ]);
});

/** Until the test ends, the page looks as in a browser that doesn't know `field-sizing`. */
function forgetFieldSizing(): void {
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
  for (const rule of rules) {
    if (!(rule instanceof CSSSupportsRule && rule.conditionText.includes('field-sizing'))) continue;
    const { cssText = '' } = rule.cssRules[0] ?? {};
    rule.deleteRule(0);
    onTestFinished(() => void rule.insertRule(cssText));
  }
}

test.each([
  ['', true],
  [', also on a phone whose fields do not grow', false],
])('however large the text, a threshold shows all its digits%s', async (_phone, canGrow) => {
  await openCriteria();
  if (!canGrow) forgetFieldSizing();
  const { style } = document.documentElement;
  style.fontSize = '200%';
  onTestFinished(() => {
    style.removeProperty('font-size');
  });
  const threshold = page.getByLabelText('Greater than, value');
  await userEvent.fill(threshold, '150000');
  const { scrollWidth, clientWidth } = threshold.element();
  expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
});

test('who holds down a result whose alert is switched off can have it again', async () => {
  const { hospital } = await openCriteria('CBC_HB', { person_id: 5101, encntr_id: 6101 });
  const below = page.getByLabelText('Less than', { exact: true });
  await expect.element(below).not.toBeChecked(); // nothing is told by it now
  const above = page.getByLabelText('Greater than, value'); // it isn't wanted, and keeps nothing from being saved
  await above.fill('');
  await below.click();
  const save = page.getByRole('button', { name: 'Save' });
  await expect.element(save).toBeEnabled();
  await above.fill('-');
  await page.getByRole('button', { name: 'Advanced' }).click();
  await save.click();
  await expect.element(page.getByText('The subscription was added successfully.')).toBeVisible();
  expect(await hospital.received('/subscription/create')).toMatchObject([
    { filters: [{ type: 'LESS_THAN' }] },
  ]);
});

test('an update says nothing of what the hospital has not told of the subscription', async () => {
  const subscription = { subscribe_id: 7, active_ind: 1, qual_scope: 'ENCOUNTER', filters: [] };
  const told = { ...subscription, sub_parent_entity_id: null };
  const options = { display: 'Potassium', result_qual: [{ type: 'HIGH' }], subscription: told };
  const { hospital } = await openCriteria('CHEM_K', undefined, options);
  await expect.element(page.getByText(/an active subscription for this patient and result\. /)).toBeVisible();
  await page.getByLabelText('High').click();
  await page.getByRole('button', { name: 'Update' }).click();
  await expect
    .poll(async () => (await hospital.received('/subscriptions/update')).map(it => it.subscriptions))
    .toEqual([[{ ...subscription, filters: [{ class: 'RESULT_VAL', type: 'HIGH', value: 1 }] }]]);
});

test('criteria that could not be loaded do not seem to be on their way, and can be asked for again', async () => {
  const { hospital, open } = await openCriteria();
  await page.getByRole('button', { name: 'Cancel' }).click();
  const lift = await hospital.fail('/subscription/options/get', { status: 503 });
  open();
  const again = page.getByRole('button', { name: 'Try Again' });
  await expect.element(again).toBeVisible();
  await expect.element(page.getByText('Loading…')).not.toBeInTheDocument();
  await lift();
  await again.click();
  await expect.element(page.getByLabelText('High')).toBeVisible();
  expect(page.getByText('Failed to load the alert criteria.').query()).toBeNull();
});
