import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fields } from '../../demo/hospital/fields';
import { ask } from '../app/requests/ask';
import { DMHandoffInputEventList } from '../fields/DMHandoffInputEventList';
import { DMHandoffInputHistoryList } from '../fields/DMHandoffInputHistoryList';
import { DMHandoffAcuityComponent } from '../plans/DMHandoffAcuityComponent';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';

type List = Awaited<ReturnType<typeof show<DMHandoffInputEventList | DMHandoffInputHistoryList>>>;

async function add(list: List, text: string): Promise<void> {
  await userEvent.fill(list.field('[placeholder]'), text);
  await userEvent.click(list.field('.k7r-dm-add'));
  list.flush();
}

const textsOf = (list: List) =>
  [...list.jqDom.querySelectorAll<HTMLTextAreaElement>('textarea:not([placeholder])')]
    .filter(area => !area.closest('[hidden]'))
    .map(area => area.value);

async function remove(list: List, text: string): Promise<void> {
  await userEvent.click(list.field(`button[aria-label="Delete ${text}"]`));
  await list.whenReady();
}

test('events keep their order, and a deleted one does not come back', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(new DMHandoffInputEventList(app, samplePlace('Events', fields.events)));
  for (const text of ['Fever', 'Fall', 'Transfusion']) await add(list, text);
  await list.save();
  await remove(list, 'Fall');
  expect(textsOf(list)).toEqual(['Fever', 'Transfusion']);
  list.discard();
  list.flush();
  expect(textsOf(list)).toEqual(['Fever', 'Fall', 'Transfusion']);

  await remove(list, 'Fall');
  const emptied = list.field('textarea');
  await userEvent.fill(emptied, '');
  await list.save();
  const again = await show(new DMHandoffInputEventList(app, samplePlace('Events', fields.events)));
  expect(textsOf(again)).toEqual(['Fever', 'Transfusion']);
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(2);
});

test('a history sends what has changed, once, and stays in the order in which it was read', async () => {
  const { app, hospital } = await signedInApp();
  const place = () => samplePlace('History', fields.history);
  const list = await show(new DMHandoffInputHistoryList(app, place()));
  await add(list, 'Appendectomy');
  await add(list, 'Appendectomy');
  await add(list, 'Asthma');
  await list.save();
  expect(textsOf(list)).toEqual(['Asthma', 'Appendectomy', 'Appendectomy']);

  // A colleague adds one meanwhile.
  const other = await show(new DMHandoffInputHistoryList(app, place()));
  await add(other, 'Penicillin rash');
  await other.save();

  await remove(list, 'Asthma');
  await userEvent.fill(list.field('article:last-child > textarea'), 'Appendectomy 1998');
  await list.save();
  expect(textsOf(list)).toContain('Penicillin rash');
  expect(textsOf(list)).not.toContain('Asthma');
  await list.save();
  const sent = await hospital.received('/pt_data/input/update');
  const actions = sent.map(({ elements }) => [elements[0]?.values].flat().map(value => value?.action));
  expect(actions).toEqual([['ADD', 'ADD', 'ADD'], ['ADD'], ['UPDATE', 'DELETE']]);
});

test('rows of the history stay where their user has seen them, also where the server sorts them', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(new DMHandoffInputHistoryList(app, samplePlace('History', fields.history)));
  await add(list, 'Asthma');
  await add(list, 'Appendectomy');
  await list.save();
  await expect.poll(() => list._data.data_element?.values).toHaveLength(2);
  const stored = list._data.data_element?.values ?? [];
  const values = [{ ...stored[0], value: 'Gout', sequence: 1 }, ...stored.toReversed()];
  const body = { status: 'OK', data: { k7r_data_out: { elements: [{ values }] } } };
  await hospital.fail('/pt_data/input/get', { status: 200, body });
  await list._fetchValue();
  list.flush();
  expect(textsOf(list)).toEqual(['Gout', 'Appendectomy', 'Asthma']);
  expect(list.data.unsaved_changes).toBe(false);
});

test('who changes a row of the history is named there, in place of its author', async () => {
  const { app } = await signedInApp();
  const place = samplePlace('History', fields.history);
  const { person_id, encntr_id, service_cd } = place;
  const row = { value: 'Gout', eventdate: '03-05-2024', eventtime: '00:00:00', sequence: 0 };
  const element = { ...fields.history, object_index: 1, storage_level: 'TEAM', data_meaning: '' };
  const elements = [{ ...element, data_patient_id: 0, values: { ...row, action: 'ADD' as const } }];
  const request = { user_id: 1002, person_id, encntr_id, service_cd, team_id: 31, elements };
  await ask(app, '/pt_data/input/update', request, { isWrite: true });
  const list = await show(new DMHandoffInputHistoryList(app, place));
  expect(list.jqDom.textContent).toContain('Last modified by Nurse, Sample');
  await userEvent.fill(list.field('article > textarea'), 'Gout, resolved 2020');
  await list.save();
  await expect.poll(() => list.jqDom.textContent).toContain('Last modified by Demo, Robin');
});

test('what stands in the entry line is saved as a row, or discarded', async () => {
  const { app, hospital } = await signedInApp();
  for (const List of [DMHandoffInputEventList, DMHandoffInputHistoryList]) {
    const field = List === DMHandoffInputEventList ? fields.events : fields.history;
    const list = await show(new List(app, samplePlace('List', field)));
    await userEvent.fill(list.field('[placeholder]'), 'Half a thou');
    expect(list.data.unsaved_changes).toBe(true);
    list.discard();
    list.flush();
    expect(list.field<'textarea'>('[placeholder]' as 'textarea').value).toBe('');
    await userEvent.fill(list.field('[placeholder]'), 'Fever');
    await list.save();
    list.flush();
    expect(textsOf(list)).toEqual(['Fever']);
    expect(list.data.unsaved_changes).toBe(false);
  }
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(2);
});

test.for([
  ['events', DMHandoffInputEventList],
  ['an acuity', DMHandoffAcuityComponent],
] as const)('%s: what an answer leaves out is not written over', async ([, Part]) => {
  const { app, hospital } = await signedInApp();
  app.config.const_acuity_element_type_id = 311;
  const element = { element_type_id: 408, updt_dt_tm: '03/05/2024 10:00:00' };
  const body = { status: 'OK', data: { k7r_data_out: { elements: [element] } } };
  await hospital.fail('/pt_data/input/get', { status: 200, body });
  const part = await show(new Part(app, samplePlace('Part', fields.events)));
  expect(part.data.api_error).toBe(true);
  expect(part.jqDom.querySelector('textarea')).toBeNull();
});

test.for([
  ['event', DMHandoffInputEventList, fields.events],
  ['history row', DMHandoffInputHistoryList, fields.history],
] as const)(
  'a new %s bears the day on which it is written, however long the chart is open',
  async ([, List, field]) => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const { app, hospital } = await signedInApp();
    const list = await show(new List(app, samplePlace('List', field)));
    await userEvent.fill(list.field('[placeholder]'), 'Fell last night');
    const dayOf = () => dayjs().format('MM-DD-YYYY');
    const turnDay = async () => {
      vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
      vi.advanceTimersByTime(60_000);
      await list.whenReady();
    };
    const days = [dayOf()];
    await turnDay();
    await userEvent.click(list.field('.k7r-dm-add'));
    await turnDay();
    await add(list, 'Fell this morning');
    days.push(dayOf());
    await userEvent.fill(list.field('[aria-label^="Date of the new"]'), '2024-02-03');
    await turnDay();
    await add(list, 'Fell in February');
    days.push('02-03-2024');
    await list.save();
    const [sent] = await hospital.received('/pt_data/input/update');
    const rows = [sent?.elements[0]?.values ?? []].flat();
    expect(rows.map(({ eventdate }) => eventdate).toSorted()).toEqual(days.toSorted());
  },
);
