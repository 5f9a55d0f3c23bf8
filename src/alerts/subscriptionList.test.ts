import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { ask } from '../app/requests/ask';
import '../screens';
import { answerBy } from '../testing/answerBy';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { markup } from '../ui';
import { DMNotifyComponent } from './DMNotifyComponent';
import { DMNotifyPopup } from './DMNotifyPopup';
import { DMNotifySubscriptionAdd } from './DMNotifySubscriptionAdd';
import { DMNotifySubscriptionList } from './DMNotifySubscriptionList';
import { DMNotifyTemplateList } from './DMNotifyTemplateList';
import { DMNotifyWrapper } from './DMNotifyWrapper';
import { readNotifySubscription, sentFilters } from './subscriptionResources';
import { historyEntry } from './subscriptionTexts';

async function openList() {
  const { app, hospital } = await signedInApp();
  const place = { ...samplePlace('Alerts'), is_from_patient_handoff: true };
  const list = await show(new DMNotifySubscriptionList(app, place));
  return { list, hospital };
}

test('what a half-failed save has deleted stays away, and keeps no later save from succeeding', async () => {
  const { list, hospital } = await openList();
  list.field('[aria-label="Delete Potassium"]').click();
  list.field('[aria-label="Active: Hemoglobin"]').click();
  const lift = await hospital.fail('/subscriptions/update', { refused: 'Locked' });
  await expect(list.save()).rejects.toThrow();
  await lift();
  list.discard();
  await list.whenReady();
  expect(list.jqDom.textContent).not.toContain('Potassium');

  list.field('[aria-label="Active: Hemoglobin"]').click();
  await list.save();
  const deleted = await hospital.received('/subscriptions/delete');
  expect(deleted.map(({ subscriptions }) => subscriptions)).toEqual([[{ subscribe_id: 101 }], []]);
});

test('a subscription can be deleted right after another was saved', async () => {
  const { list, hospital } = await openList();
  list.field('[aria-label="Active: Hemoglobin"]').click();
  await list.save();
  list.field('[aria-label="Delete Potassium"]').click();
  await list.save();
  const deleted = await hospital.received('/subscriptions/delete');
  expect(deleted.map(({ subscriptions }) => subscriptions)).toEqual([[], [{ subscribe_id: 101 }]]);
});

test('a subscription can be deleted also when the hospital lists its criteria in another order by now', async () => {
  const { list, hospital } = await openList();
  const own = list._data.data_element?.find(it => it.subscribe_id === 101);
  const filters = sentFilters(own?.filters ?? []).toReversed();
  expect(filters).toHaveLength(2);
  await ask(list.parent, '/subscriptions/update', { subscriptions: [{ subscribe_id: 101, filters }] });
  list.field('[aria-label="Delete Potassium"]').click();
  await list.save();
  expect(await hospital.received('/subscriptions/delete')).toMatchObject([
    { subscriptions: [{ subscribe_id: 101 }] },
  ]);
});

test('criteria that may have been changed elsewhere are read again before a save sends them', async () => {
  const { list, hospital } = await openList();
  list.field('article:not([hidden]) input').click();
  const lift = await hospital.fail('/subscriptions/read', { cut: true });
  await list._fetchValue();
  await expect(list.save()).rejects.toThrow();
  expect(await hospital.received('/subscriptions/update')).toEqual([]);
  await lift();
  await list.save();
  expect(await hospital.received('/subscriptions/update')).toHaveLength(1);
  await expect.poll(() => hospital.received('/subscriptions/read')).toHaveLength(5);
});

test('who leaves the page of all subscriptions with one switched on, and not saved, reads that it is lost', async () => {
  const { app } = await signedInApp();
  const hint = page.getByText(/You left the page of your subscriptions/);
  const open = async () => {
    app.openPage(new DMNotifyWrapper(app).render(), null, true);
    await page.getByLabelText('Active: Hemoglobin').first().click();
  };
  app.openPage(markup`<div class="ui-page"><h1>Patients</h1></div>`.toElement());
  await open();
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await expect.element(page.getByText('updated successfully')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(page.getByRole('heading', { name: 'Patients' })).toBeVisible();
  expect(hint.query()).toBeNull();

  await open();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(hint).toBeVisible();
});

test('a new subscription whose criteria are confirmed, but which was not saved, is told as lost', async () => {
  const { app } = await signedInApp();
  app.openPage(markup`<div class="ui-page"><h1>Chart</h1></div>`.toElement());
  const add = new DMNotifySubscriptionAdd(app, { encntr_id: 0, is_from_patient_handoff: false });
  app.openPage(add.render(), null, true);
  await add.whenReady();
  add.data.new_subscription = {
    ...{ person_id: 5102, encntr_id: 6102, patient_name: 'BIRCHLEY, TOMAS' },
    triggers: [{ parent_entity_name: 'EVENT_CD', parent_entity_id: 1, parent_entity_desc: 'Sodium' }],
    filters: [{ class: 'RESULT_VAL', type: 'CRITICAL', value: 1 }],
  };
  app.goBack();
  const hint = page.getByRole('status').or(page.getByRole('alert')).filter({ hasText: 'new subscription' });
  await expect.element(hint).toHaveTextContent(/BIRCHLEY, TOMAS.*You left the new subscription before/);
});

test('beside very large text no bin lies over a threshold', async () => {
  const { app } = await signedInApp();
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const { jqDom, field } = await show(new DMNotifyComponent(app, samplePlace('Alerts')));
  jqDom.style.width = '290px';
  const bin = field('[aria-label="Delete Hemoglobin"]').getBoundingClientRect();
  const text = document.createRange();
  text.selectNodeContents(page.getByText('Criteria: < 8').first().element());
  const { right, bottom } = text.getBoundingClientRect();
  expect(right < bin.left || bottom < bin.top).toBe(true);
});

test('a search finds subscriptions by a name as phones write it, with a blank after it', async () => {
  const { app } = await signedInApp();
  const subscriptions = [
    { subscribe_id: 1, parent_entity_desc: 'Potassium', patient_name: "O'BRIEN, ADA" },
    { subscribe_id: 2, parent_entity_desc: 'Sodium', patient_name: 'GARROWBY, LINNEA' },
  ];
  const rules = [{ description: "Children's fever" }, { description: 'GROSSMANN CLINIC' }];
  answerBy(app, {
    '/subscriptions/read': ({ subscription_type }) => ({
      subscriptions: subscription_type === 'TEMPLATE' ? rules : subscriptions,
    }),
  });
  const { jqDom } = await show(new DMNotifyComponent(app, samplePlace('Alerts')));
  const found = () =>
    ['Potassium', 'Sodium', 'fever', 'CLINIC'].filter(name => jqDom.textContent?.includes(name));
  for (const [typed, name] of [
    ['O’Brien', 'Potassium'],
    ['Sodium ', 'Sodium'],
    ['Children’s', 'fever'],
    ['Großmann', 'CLINIC'],
  ] as const) {
    await page.getByRole('searchbox').fill(typed);
    await expect.poll(found).toEqual([name]);
  }
});

test('a rule is left out only when the hospital says that it is switched off', async () => {
  const { app } = await signedInApp();
  const subscriptions = [{ description: 'Low sodium' }, { description: 'High sodium', active_ind: 0 }];
  answerBy(app, { '/subscriptions/read': () => ({ subscriptions }) });
  const list = await show(new DMNotifyTemplateList(app));
  expect(list.jqDom.textContent).toContain('Low sodium');
  expect(list.jqDom.textContent).not.toContain('High sodium');
});

test('since when a rule is active is told also where the month is written as a word', async () => {
  const { app } = await signedInApp();
  const active_sub_tpl = [{ subscribe_id: 91, updt_dt_tm: '19-MAR-2021 10:22:33' }];
  answerBy(app, { '/subscriptions/templates/user/read': () => ({ active_sub_tpl }) });
  const list = await show(new DMNotifyTemplateList(app));
  expect(list.jqDom.textContent).toContain('Activated at: 03/19/2021');
});

test("the site's rules stay on screen when an older request for them fails late", async () => {
  const { app } = await signedInApp();
  const list = await show(new DMNotifyTemplateList(app));
  let failLate = () => {};
  const late = new Promise((_answer, fail) => {
    failLate = () => fail(new Error('timeout'));
  });
  const answers = [late, {}];
  answerBy(app, { '/subscriptions/templates/user/read': () => answers.shift() });
  const older = list._fetchInputData();
  await list._fetchInputData();
  failLate();
  await older;
  list.flush();
  expect(list.jqDom.textContent).toContain('Critical chemistry');
});

test('nobody reads that there are no rules while a newer request for them is under way', async () => {
  const { app } = await signedInApp();
  const answers: ((reply: object) => void)[] = [];
  answerBy(app, { '/subscriptions/read': () => new Promise(answer => answers.push(answer)) });
  const list = new DMNotifyTemplateList(app);
  document.body.append(list.render());
  onTestFinished(() => list.destroy());
  void list._fetchInputData();
  await expect.poll(() => answers).toHaveLength(2);
  answers.shift()?.({ subscriptions: [] });
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(list.jqDom.textContent).not.toContain('You do not have any');
  answers.shift()?.({ subscriptions: [] });
  await expect.poll(() => list.jqDom.textContent).toContain('You do not have any');
});

test('the history of a rule that watches no event names the patients', async () => {
  const { app } = await signedInApp();
  const subscribe = { parent_entity_desc: '', patient_name: 'BIRCHLEY, TOMAS' };
  const popup = new DMNotifyPopup(app, {
    subscription_type: 'TEMPLATE',
    data_element: readNotifySubscription({ qual_activity: 'NEW_PATIENT' }),
    history_list: [historyEntry(app, { reminder_dt_tm: '', reminder_label: 'New patient', subscribe })],
  });
  expect(popup.render().textContent).toContain('for BIRCHLEY, TOMAS');
});
