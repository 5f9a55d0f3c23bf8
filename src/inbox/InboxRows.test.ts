import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DMInboxListItemOrders } from '../messagecenter/DMInboxListItemOrders';
import { readItem } from '../messagecenter/records';
import '../screens';
import { readConversation } from '../conversations/records';
import type { InboxItem } from '../inboxitems/items';
import { readReminder } from '../reminders/records';
import { stroke, tap } from '../testing/finger';
import { alert } from '../testing/inboxSamples';
import { signedInApp } from '../testing/signedInApp';
import { closePopup, pages } from '../ui';
import { DMInboxPatientDemographics } from './DMInboxPatientDemographics';
import { InboxRows } from './InboxRows';

const order = (members: object) => readItem({ task_status: 'PENDING', subject: 'Heparin', ...members });
const tomas = () => order({ order_id: 1, person_name: 'BIRCHLEY, TOMAS', encounter_id: 61, gender: 'Male' });
const eva = () =>
  order({ order_id: 2, person_name: 'Van Dam, Eva', age: '45 Years', loc_room: '415-1', task_status: null });

async function showRows(items: InboxItem[], folder = 'orders') {
  const { app } = await signedInApp();
  const owner = new (class {
    readonly parent = app;
    readonly folder = folder;
    readonly rowList = {
      patientLine: new DMInboxPatientDemographics(app, 'orders'),
      vendor: null,
      isChecked: () => false,
      remove: () => {},
    };
    registerChild = () => {};
    own = onTestFinished;
    changed = () => {};
    check = () => {};
    uncheckAll = () => {};
    whenSignedIn = (act: () => void) => act();
  })();
  const rows = new InboxRows(owner);
  const main = document.createElement('div');
  main.className = 'ui-page ui-plain';
  main.append(rows.element);
  pages.show(main, { transition: 'none' });
  rows.show(items);
  return rows;
}

test('a row names its patient, and shows what changes in its record', async () => {
  const rows = await showRows([tomas(), eva()]);
  const row = page.getByRole('listitem');
  await expect.element(row.nth(1)).toHaveTextContent('Van Dam, Eva 45Y 415-1');
  expect(rows.element.querySelectorAll('.ui-unread')).toHaveLength(2);
  const name = page.getByRole('button', { name: /^Unread: Van Dam, Eva/ });
  await expect.element(name).toBeVisible();
  for (const it of rows.shown) Object.assign(it.data, { task_status: 'opened' });
  await expect.poll(() => rows.element.querySelectorAll('.ui-unread').length).toBe(0);
  await expect.element(name).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Actions for BIRCHLEY, TOMAS: Heparin' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/BIRCHLEY, TOMAS.*Heparin/);
  await expect.element(page.getByRole('dialog').getByRole('button', { name: 'QuickView' })).toBeVisible();
  closePopup();
  await expect.poll(() => document.body.style.pointerEvents).toBe(''); // until then the page feels no finger
});

test('a dismissed alert looks dismissed, and its name says so', async () => {
  await showRows([readReminder(alert(1, { dismissed_ind: 1 })), readReminder(alert(2))], 'notify');
  const named = (text: string) => page.getByRole('button', { name: new RegExp(`^(?!Actions).*${text}`) });
  await expect.element(named('Alert 1')).toHaveTextContent(/BIRCHLEY, TOMAS.*Dismissed.*Alert 1/);
  await expect.element(named('Alert 2')).not.toHaveTextContent('Dismissed');
});

const about = [{ parent_entity_name: 'ENCOUNTER', parent_entity_id: 6103 }];

test.each([
  ['a conversation', readConversation({ conversation_id: 601, regarding: about })],
  ['an order without a date of discharge', order({ order_id: 1, encounter_id: 6103 })],
])('from %s the chart opens at once, whatever teams the patient has', async (_kind, item) => {
  const [row] = (await showRows([item])).shown;
  row?.actions.start.find(({ label }) => label === 'QuickView')?.act();
  await expect.poll(() => pages.active?.getAttribute('location_hash')).toContain('&team_id=0&');
});

test('a row that slides aside stays open when it changes, and when others come', async () => {
  const rows = await showRows([tomas(), eva()]);
  const [first, second] = rows.shown;
  if (!first || !second) throw new Error('No rows');
  await stroke(second.jqDom, -150);
  const reject = page.getByRole('button', { name: 'Reject, Van Dam, Eva' });
  await expect.element(reject).toBeVisible();
  Object.assign(second.data, { task_status: 'opened' });
  rows.show([order({ order_id: 3, person_name: 'ABERNALD, ROSALIND' }), first._data, second._data]);
  await expect.poll(() => second.jqDom.querySelector('.ui-unread')).toBe(null);
  await expect.element(reject).toBeVisible();
});

test('a stroke brings out the buttons of its row, also while those of another one are out', async () => {
  const rows = await showRows([tomas(), eva()]);
  for (const { jqDom, whose } of [...rows.shown, ...rows.shown]) {
    await stroke(jqDom, -150);
    await expect
      .element(page.getByRole('button', { name: /^Reject/ }))
      .toHaveAccessibleName(`Reject, ${whose}`);
  }
});

test('who has dealt with an item need not wait to swipe the next one, which has just moved up', async () => {
  const next = eva();
  const rows = await showRows([tomas(), next]);
  rows.show([next]);
  await stroke(rows.element.children[0] ?? rows.element, -150);
  await expect.element(page.getByRole('button', { name: 'Reject, Van Dam, Eva' })).toBeVisible();
});

test('a row that has moved up takes no tap meant for the former one, also when it looks different by now', async () => {
  const next = eva();
  const rows = await showRows([tomas(), next]);
  const [former, row] = rows.shown;
  if (!former || !row) throw new Error('No rows');
  const { x, y, width, height } = former.jqDom.getBoundingClientRect();
  Object.assign(row.data, { task_status: 'opened' });
  rows.show([next]);
  row.flush();
  expect(document.elementFromPoint(x + width / 2, y + height / 2)).toBe(row.jqDom);
});

test.each([-14, 14])('a tap whose finger drifts %i pixels opens the row all the same', async drift => {
  const rows = await showRows([tomas(), eva()]);
  const opened = vi.spyOn(DMInboxListItemOrders.prototype, 'open').mockReturnValue();
  onTestFinished(() => opened.mockRestore());
  const [row] = rows.shown;
  await stroke(row?.jqDom ?? document.body, drift);
  await expect.poll(() => opened.mock.contexts).toEqual([row]);
  expect(row?.jqDom.dataset.open).toBeUndefined();
});

test.each([
  ['orders', 1],
  ['notify', 0],
])(
  'in "%s" a tap on a row whose buttons are out brings it back, and opens %i item',
  async (folder, items) => {
    const rows = await showRows([tomas(), eva()], folder);
    const [row, other] = rows.shown;
    if (!row || !other) throw new Error('No rows');
    const opened = vi.spyOn(Object.getPrototypeOf(row), 'open').mockReturnValue(undefined);
    onTestFinished(() => opened.mockRestore());
    const isBack = () => expect.poll(() => rows.element.querySelector('[data-open]')).toBe(null);
    for (const [tapped, count] of [
      [other, 0],
      [row, items],
    ] as const) {
      await stroke(row.jqDom, -150);
      await expect.element(page.getByRole('button', { name: /^Reject/ })).toBeVisible();
      await tap(tapped.jqDom);
      await isBack();
      expect(opened).toHaveBeenCalledTimes(count);
    }
  },
);

test('a folder that only this site has shows its items as the rows of their kinds do', async () => {
  const documents = { document_detail: { event: 'Progress Note', performed_prsnl_name: 'Kestrelby, Jun' } };
  const asked = ['SIGN_REQUESTED', 'REVIEW_REQUESTED'].map(reason => ({ reason, to_prsnl_id: 1001 }));
  await showRows([tomas(), order({ task_id: 4, ...documents, recipients: asked })], 'tasks');
  const row = page.getByRole('listitem');
  await expect.element(row.nth(0)).toHaveTextContent(/^Co-sign.*BIRCHLEY, TOMAS.*Heparin/);
  await expect.element(row.nth(1)).toHaveTextContent(/Sign\/Review.*Progress Note by Kestrelby, Jun/);
  expect(page.getByRole('checkbox').elements()).toEqual([]); // nothing could be done with ticked ones
});
