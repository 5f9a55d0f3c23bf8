import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { tellUnfinished } from '../app/requests/tellUnfinished';
import { Session } from '../app/session/Session';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup } from '../ui';
import { DMInboxMesageCenterEventResult } from './DMInboxMesageCenterEventResult';

const potassium = {
  event: 'CHEM_K',
  normal_low: '3.5',
  results: [
    {
      event_id: 1,
      event_disp: 'Potassium',
      result_val: '6.1',
      result_units_display: 'mmol/L',
      critical_ind: 1,
    },
    { event_id: 2, event_disp: 'Potassium', result_val: '<b>5.2</b><img src=x>', normalcy_ind: 1 },
    { event_id: 9, event_disp: 'Potassium', result_val: '4.0' },
  ],
};

/** The page of an item with three events, one of which the answer lacks. */
async function openResults(answers: Parameters<typeof answerBy>[1] = {}, event_document_ind = 0) {
  const { app } = await signedInApp();
  const asked = answerBy(app, {
    '/pt_data/clinical_event/get': () => ({ events: [potassium] }),
    '/message_center/result/status/update': () => ({ status_ind: 1 }),
    '/message_center/folder/get': () => ({
      list: [{ task_id: 7, events: [{ event_id: 1 }, { event_id: 2 }] }],
    }),
    ...answers,
  });
  app.openPage(markup`<div class="ui-page"><h1>Inbox</h1></div>`.toElement());
  const results = new DMInboxMesageCenterEventResult(app, {
    task_id: 7,
    notification_uid: 'uid-7',
    task_status: 'PENDING',
    event_document_ind,
    person_id: 5101,
    encntr_id: 0,
    encntr_class: 'INPATIENT',
    person_name: 'BIRCHLEY, TOMAS',
    events: [{ event_id: 1 }, { event_id: 2 }, { event_id: 3 }],
  });
  app.openPage(results.render(), null, true);
  const sent = (resource: string) =>
    asked.filter(([name]) => name === resource).map(([, request]) => request);
  return { results, sent };
}

const endorse = page.getByRole('button', { name: 'Endorse', exact: true });
const row = (name: RegExp) => page.getByRole('row', { name });

test('each result of the item has a row of its own, and what is left can be endorsed by itself', async () => {
  const outcomes = [
    {
      status_ind: 0,
      list: [
        { event_id: 1, status_ind: 1 },
        { event_id: 2, status_ind: 0, status_message: 'Locked.' },
      ],
    },
    { status_ind: 1, list: [{ event_id: 2, status_ind: 1 }] },
  ];
  const { results, sent } = await openResults({
    '/message_center/results_fyi/endorse': () => outcomes.shift(),
  });
  await expect.element(row(/6\.1/)).toHaveTextContent('Potassium (mmol/L)');
  await expect.element(row(/5\.2/)).toBeVisible();
  await expect.element(row(/4\.0/)).not.toBeInTheDocument();
  await expect.element(page.getByText('1 of 3 results could not be loaded.')).toBeVisible();
  expect(results.jqDom.querySelector('td img')).toBe(null);
  await expect.poll(() => results.data.task_status).toBe('Opened');

  await expect.element(endorse).toBeDisabled();
  await page.getByLabelText('Select all').click();
  await page.getByRole('textbox', { name: 'Comments' }).fill('Repeat tomorrow');
  await endorse.click();
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent(/BIRCHLEY, TOMAS\s*Potassium 6\.1 mmol\/L \(critical\)\s*Potassium 5\.2/);
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.element(page.getByText('Locked.')).toBeVisible();
  closeToast();
  await expect.element(row(/6\.1/)).not.toBeInTheDocument();
  await expect.element(page.getByRole('checkbox', { name: /Potassium/ })).toBeChecked();
  await expect.element(page.getByRole('textbox', { name: 'Comments' })).toHaveValue('Repeat tomorrow');
  await endorse.click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.element(page.getByRole('heading', { name: 'Inbox' })).toBeVisible();
  expect(page.getByText('before it was saved').query()).toBeNull();
  expect(sent('/message_center/results_fyi/endorse')).toMatchObject([
    { comments: 'Repeat tomorrow', list: [{ event_id: 1 }, { event_id: 2 }] },
    { comments: 'Repeat tomorrow', list: [{ event_id: 2 }] },
  ]);
});

test('a comment is stored with a result alone: who leaves without endorsing one, or is locked out, reads that it is lost', async () => {
  const comments = page.getByRole('textbox', { name: 'Comments' });
  await openResults();
  await comments.fill('Repeat tomorrow');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByText('You left the comment "Repeat tomorrow"')).toBeVisible();
  closeToast();

  let refuse = () => {};
  const { results } = await openResults({
    '/message_center/results_fyi/endorse': () =>
      new Promise(resolve => {
        refuse = () => resolve({ status_ind: -1 });
      }),
  });
  const { parent: app } = results;
  await page.getByLabelText('Select all').click();
  await comments.fill('Repeat at 6');
  await endorse.click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => results.data.is_endorsing).toBe(true);
  app.goBack();
  refuse();
  await expect.element(page.getByText('Your comment was: "Repeat at 6"').first()).toBeVisible();
  closeToast();

  const { results: locked } = await openResults();
  locked.parent.session = new Session();
  await comments.fill('Repeat at 7');
  locked.parent.endSession();
  await tellUnfinished(locked.parent);
  await expect.element(page.getByRole('alert')).toHaveTextContent(/It is lost:.*Comment on a result/);
});

test('results that never came are not marked as opened', async () => {
  const { results, sent } = await openResults({
    '/pt_data/clinical_event/get': () => {
      throw new Error('error');
    },
  });
  await page.getByRole('button', { name: 'Go back' }).click();
  await expect.element(page.getByRole('heading', { name: 'Inbox' })).toBeVisible();
  expect(results.data.task_status).toBe('PENDING');
  expect(sent('/message_center/result/status/update')).toEqual([]);
});

test.each([
  ['that the answer lacks', {}, 'This note could not be loaded.'],
  ['in a form that is not shown', { note: '<object data="scan.pdf"></object>' }, 'cannot be shown here'],
])('a report %s is neither opened nor endorsed', async (_why, reply, message) => {
  const { results, sent } = await openResults({ '/pt_data/document/get': () => reply }, 1);
  await expect.element(page.getByText(message)).toBeVisible();
  await results.whenReady();
  await expect.element(endorse).toBeDisabled();
  expect(sent('/message_center/result/status/update')).toEqual([]);
});

test.each([345, 360, 390])('on a phone %i pixels wide no line ends within a number', async width => {
  const result = { event_disp: 'Ferritin', critical_ind: 1, event_end_date: '03/05/2026 05:40:00' };
  const results = ['1234.5', 'Pneumococcus', 'Thrombocytopenia'].map((result_val, at) => ({
    ...result,
    event_id: at + 1,
    result_val,
  }));
  await page.viewport(width, 844);
  onTestFinished(() => page.viewport(390, 844));
  await openResults({ '/pt_data/clinical_event/get': () => ({ events: [{ results }] }) });
  const linesOf = (cell: Element) => {
    const text = document.createRange();
    text.selectNodeContents(cell);
    return text.getClientRects().length;
  };
  const number = page.getByText('1234.5', { exact: true });
  await expect.element(number).toBeVisible();
  expect(linesOf(number.element())).toBe(1);
  for (const date of page.getByText('03/05/2026').elements()) expect(linesOf(date)).toBeLessThanOrEqual(2);
});

test('the sign of a critical result stands beside it, also when the laboratory has ended its line', async () => {
  const results = [{ event_id: 1, event_disp: 'Potassium', result_val: '6.1\r\n', critical_ind: 1 }];
  await openResults({ '/pt_data/clinical_event/get': () => ({ events: [{ results }] }) });
  const sign = page.getByLabelText('critical', { exact: true });
  await expect.element(sign).toBeVisible();
  const { top, height } = page.getByText('6.1').element().getBoundingClientRect();
  expect(sign.element().getBoundingClientRect().top).toBeLessThan(top + height / 2);
});

test('a result in words has the whole width of a phone, and its lines', async () => {
  const result_val = 'Gram positive cocci in clusters, aerobic bottle only\nR Ampicillin\nS Vancomycin';
  const result = { event_id: 1, event_disp: 'Culture', result_val, event_end_date: '03/05/2026 05:40:00' };
  const formatted = { ...result, event_id: 2, result_val: '<div>No growth</div>\n<div>Day 2</div>' };
  const culture = { event: 'CULTURE', results: [result, formatted] };
  await openResults({ '/pt_data/clinical_event/get': () => ({ events: [culture] }) });
  const cell = page.getByRole('cell', { name: /^Gram positive/ });
  await expect.element(cell).toBeVisible();
  expect(cell.element().getBoundingClientRect().width).toBeGreaterThan(innerWidth / 2);
  const value = cell.getByText(/R Ampicillin/).element();
  expect(getComputedStyle(value).whiteSpaceCollapse).toBe('preserve-breaks');
  // Between tags that end lines another break would be an empty line.
  expect(getComputedStyle(page.getByText('Day 2').element()).whiteSpaceCollapse).toBe('collapse');
});

test('who opens a long report sees that it can be commented on', async () => {
  await openResults({ '/pt_data/document/get': () => ({ note: '<p>Clear lungs</p>'.repeat(50) }) }, 1);
  await expect.element(page.getByLabelText('Comments')).toBeInViewport();
});

test('of several reports only the one on screen is endorsed', async () => {
  const { results, sent } = await openResults(
    {
      '/pt_data/document/get': () => ({ event_disp: 'Chest film', note: 'Clear lungs' }),
      '/message_center/results_fyi/endorse': () => ({ status_ind: 1 }),
    },
    1,
  );
  await expect.element(page.getByText('Clear lungs')).toBeVisible();
  await endorse.click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(() => results.data.is_any_event_endorsed).toBe(true);
  expect(sent('/message_center/results_fyi/endorse')).toMatchObject([{ list: [{ event_id: 1 }] }]);
});
