import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fields, issueOptions } from '../../demo/hospital/fields';
import type { DAXELMobile } from '../app/DAXELMobile';
import { Session } from '../app/session/Session';
import { DMHandoffInputEventList } from '../fields/DMHandoffInputEventList';
import { DMHandoffInputHistoryList } from '../fields/DMHandoffInputHistoryList';
import { DMHandoffInputText } from '../fields/DMHandoffInputText';
import { type InputValueUpdate, singleValue, storeElements } from '../fields/dataElements';
import { DMHandoffTaskList } from '../handoff/DMHandoffTaskList';
import { DMHandoffIssuePlanList } from '../plans/DMHandoffIssuePlanList';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import type { DaxelOptions } from './resources';

const codeWord = (app: DAXELMobile) =>
  show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
const history = (app: DAXELMobile) =>
  show(new DMHandoffInputHistoryList(app, samplePlace('History', fields.history)));
const events = (app: DAXELMobile, field: DaxelOptions = fields.events) =>
  show(new DMHandoffInputEventList(app, samplePlace('Events', field)));
const tasks = (app: DAXELMobile) =>
  show(new DMHandoffTaskList(app, samplePlace('Tasks', { element_type_id: 313, storage_level: 'TEAM' })));

const issues = (app: DAXELMobile, field: DaxelOptions = fields.issues) =>
  show(new DMHandoffIssuePlanList(app, samplePlace('Issues', field, issueOptions)));

const textsOf = ({ jqDom }: { jqDom: HTMLElement }) =>
  [...jqDom.querySelectorAll('textarea')].filter(area => !area.closest('[hidden]')).map(({ value }) => value);

/** After a save a text is read again, and what the hospital tells of it reaches every field. */
const loadedAgain = (field: { jqDom: HTMLElement }) =>
  expect.poll(() => field.jqDom.textContent).toContain('Updated: Today');

/** What a colleague writes at a desktop: this app hears nothing of it. */
function atDesktop(
  parent: DAXELMobile,
  { element_type_id, element_type }: { element_type_id: number; element_type: string },
  values: Partial<InputValueUpdate>[],
) {
  const element = { object_index: 1, storage_level: '', data_meaning: '', data_patient_id: 0 };
  const rows = values.map(value => ({ ...singleValue(''), ...value }));
  return storeElements({ parent, className: 'colleague' }, samplePlace(''), [
    { ...element, element_type_id, element_type, values: rows },
  ]);
}

test.for([
  ['a text', codeWord, '/pt_data/input', 'textarea'],
  ['a history', history, '/pt_data/input', '[placeholder]'],
  ['events', events, '/pt_data/input', '[placeholder]'],
  ['tasks', tasks, '/pt_data/task_list', '[placeholder]'],
  ['issues', issues, '/pt_data/input', '.k7r-dm-issue-new > textarea'],
] as const)(
  '%s whose save has lost its answer: stored once, and shown after a discard',
  async ([, open, resource, field]) => {
    const { app, hospital } = await signedInApp();
    const component = await open(app);
    const sent = () => hospital.received(`${resource}/update`);
    const saveUnheard = async (text: string, times: number) => {
      await userEvent.fill(component.field<'textarea'>(field as 'textarea'), text);
      const answer = await hospital.fail(`${resource}/update`, { silent: true, lost: true });
      const refused = expect(component.save()).rejects.toThrow();
      await expect.poll(sent).toHaveLength(times);
      const online = await hospital.fail(`${resource}/get`, { cut: true });
      await answer();
      await refused;
      expect(component.data.unsaved_changes).toBe(true);
      await online();
    };
    await saveUnheard('Gave 5 mg = 1', 1);
    await component.save();
    expect(component.data.unsaved_changes).toBe(false);
    expect(await sent()).toHaveLength(1);

    await saveUnheard('Gave 10 mg', 2);
    component.discard();
    await expect.poll(() => textsOf(component)).toContain('Gave 10 mg');
    expect(textsOf(component).filter(text => text === 'Gave 5 mg = 1').length).toBeLessThan(2);
    expect(component.data.unsaved_changes).toBe(false);
  },
);

test('what the server stores only after the app has given up is not sent a second time', async () => {
  const { app, hospital } = await signedInApp();
  const list = await history(app);
  await userEvent.fill(list.field('[placeholder]'), 'Gave 5 mg');
  const lift = await hospital.fail('/pt_data/input/update', { cut: true });
  await expect(list.save()).rejects.toThrow();
  await lift();
  const [late] = await hospital.received('/pt_data/input/update');
  await atDesktop(app, fields.history, [late?.elements[0]?.values ?? []].flat());
  await list.save();
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(2);
  expect(textsOf(await history(app))).toEqual(['', 'Gave 5 mg']);
});

test('a text that both have changed is written over only by who has read it', async () => {
  const { app, hospital } = await signedInApp();
  const text = await codeWord(app);
  const write = (value: string) => atDesktop(app, fields.codeWord, [{ value }]);
  await write('Latex allergy');
  await userEvent.fill(text.field('textarea'), 'Blue');
  await expect(text.save()).rejects.toThrow('Code Word');
  text.flush();
  expect(textsOf(text)).toEqual(['Blue']);
  expect(text.jqDom.textContent).toContain('Latex allergy');
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(1);
  await userEvent.fill(text.field('textarea'), 'Blue. Latex allergy');
  await text.save();
  await loadedAgain(text);
  expect(text.jqDom.querySelector('.k7r-dm-unseen')).toBeNull();

  await write('Red');
  await userEvent.fill(text.field('textarea'), 'Green');
  await expect(text.save()).rejects.toThrow();
  text.discard();
  text.flush();
  expect(textsOf(text)).toEqual(['Red']);
  expect(text.jqDom.querySelector('.k7r-dm-unseen')).toBeNull();
});

test('an emptied text that the server refuses stays to be saved', async () => {
  const { app, hospital } = await signedInApp();
  const text = await codeWord(app);
  await userEvent.fill(text.field('textarea'), 'Blue');
  await text.save();
  await userEvent.fill(text.field('textarea'), '');
  await hospital.fail('/pt_data/input/update', { refused: 'Locked' });
  await expect(text.save()).rejects.toThrow();
  expect(text.data.unsaved_changes).toBe(true);
});

test('after a save the text that the server has is shown', async () => {
  const { app, hospital } = await signedInApp();
  const text = await codeWord(app);
  await userEvent.fill(text.field('textarea'), 'Blue');
  const answer = await hospital.fail('/pt_data/input/update', { silent: true, times: 1 });
  const saving = text.save();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(1);
  await atDesktop(app, fields.codeWord, [{ value: 'Green' }]);
  await answer();
  await saving;
  await expect.poll(() => textsOf(text)).toEqual(['Green']);
});

test('rows of others stay, and what they have deleted or rewritten is neither written over nor deleted unread', async () => {
  const { app, hospital } = await signedInApp();
  const row = (value: string, action: InputValueUpdate['action'], sequence = 0) => ({
    value,
    action,
    sequence,
    eventdate: '03-05-2024',
  });
  const write = (...rows: InputValueUpdate[] | ReturnType<typeof row>[]) =>
    atDesktop(app, fields.history, rows);
  await write(...['Asthma', 'Gout', 'Fall', 'Rash'].map(value => row(value, 'ADD')));
  const list = await history(app);
  const numberOf = (text: string) =>
    Object.values(list.data.pending_change).find(it => it.value === text)?.sequence;
  await write(
    row('Asthma', 'DELETE', numberOf('Asthma')),
    row('Gout, on colchicine', 'UPDATE', numberOf('Gout')),
    row('Fever', 'ADD'),
  );
  await userEvent.fill(list.field('[placeholder]'), 'Nausea');
  await userEvent.click(list.field('[aria-label="Delete Gout"]'));
  await userEvent.click(list.field('[aria-label="Delete Rash"]'));
  await expect(list.save()).rejects.toThrow();
  list.flush();
  const wanted = ['', 'Nausea', 'Fever', 'Fall', 'Gout, on colchicine'];
  expect(textsOf(list)).toEqual(wanted);
  expect(list.field('.k7r-dm-unseen').textContent).toContain('Gout, on colchicine');
  await list.save();
  const again = await history(app);
  expect(textsOf(again).toSorted()).toEqual(wanted.toSorted());
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(3);
});

test('what is stored or loaded reaches every field of that element', async () => {
  const { app } = await signedInApp();
  const [first, second] = [await codeWord(app), await codeWord(app)];
  await userEvent.fill(first.field('textarea'), 'Latex allergy');
  await first.save();
  await loadedAgain(second);
  expect(textsOf(second)).toEqual(['Latex allergy']);

  await userEvent.fill(first.field('textarea'), 'Blue');
  await userEvent.fill(second.field('textarea'), 'Red');
  const results = await Promise.allSettled([first.save(), second.save()]);
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  second.flush();
  expect(second.jqDom.textContent).toContain('Blue');
});

test('an entry that has just been saved can be deleted, also where the server writes its author in another way', async () => {
  const { app, hospital } = await signedInApp();
  const list = await history(app);
  await userEvent.fill(list.field('[placeholder]'), 'Gout');
  await list.save();
  list.field('[aria-label="Delete Gout"]').click();
  await list.save();
  const sent = await hospital.received('/pt_data/input/update');
  expect(sent.at(-1)?.elements[0]?.values).toMatchObject([{ value: 'Gout', action: 'DELETE' }]);
});

test('a task that has become due meanwhile can be deleted', async () => {
  const { app, hospital } = await signedInApp();
  const list = await tasks(app);
  const [first] = Object.values(list.data.pending_change);
  await hospital.fail('/pt_data/task_list/get', {
    status: 200,
    body: {
      status: 'OK',
      data: { k7r_data_out: { tasks: [{ ...first, overdue_ind: 0, upcoming_ind: 1 }], task_due_dates: [] } },
    },
  });
  list.field('[data-action="delete"]').click();
  await list.save();
  expect((await hospital.received('/pt_data/task_list/update')).at(-1)?.tasks).toMatchObject([
    { task_id: first?.task_id, delete_ind: 1 },
  ]);
});

test('what others have written in the place of a deleted entry can be changed in its turn', async () => {
  const { app, hospital } = await signedInApp();
  await atDesktop(app, fields.history, [{ value: 'Gout', action: 'ADD', eventdate: '03-05-2024' }]);
  const list = await history(app);
  const [row] = Object.values(list.data.pending_change);
  const change = { value: 'Gout, on colchicine', eventdate: '03-05-2024', sequence: row?.sequence };
  await atDesktop(app, fields.history, [{ ...change, action: 'UPDATE' }]);
  list.field('[aria-label="Delete Gout"]').click();
  await expect(list.save()).rejects.toThrow('History');
  list.flush();
  await userEvent.fill(list.field('.k7r-dm-history-row:not(.k7r-dm-history-new) textarea'), 'Gout, treated');
  await list.save();
  const sent = await hospital.received('/pt_data/input/update');
  expect(sent.at(-1)?.elements[0]?.values).toMatchObject([{ value: 'Gout, treated', action: 'UPDATE' }]);
});

test('an entry that is kept though others have deleted it is stored once, also when the answer is lost', async () => {
  const { app, hospital } = await signedInApp();
  await atDesktop(app, fields.history, [{ value: 'Gout', action: 'ADD' }]);
  const list = await history(app);
  const [row] = Object.values(list.data.pending_change);
  await atDesktop(app, fields.history, [{ value: 'Gout', action: 'DELETE', sequence: row?.sequence }]);
  await userEvent.fill(list.field('.k7r-dm-history-row:not(.k7r-dm-history-new) textarea'), 'Gout, treated');
  await expect(list.save()).rejects.toThrow('History');
  await hospital.fail('/pt_data/input/update', { lost: true });
  await list.save();
  expect(textsOf(await history(app))).toEqual(['', 'Gout, treated']);
});

test('what others have added and deleted again does not come back with a save that is tried once more', async () => {
  const { app, hospital } = await signedInApp();
  const list = await history(app);
  await userEvent.fill(list.field('[placeholder]'), 'Asthma');
  const lift = await hospital.fail('/pt_data/input/update', { refused: 'Locked' });
  await expect(list.save()).rejects.toThrow();
  await lift();
  await atDesktop(app, fields.history, [{ value: 'Rash', action: 'ADD' }]);
  await list._fetchValue();
  const rash = Object.values(list.data.pending_change).find(({ value }) => value === 'Rash');
  await atDesktop(app, fields.history, [{ value: 'Rash', action: 'DELETE', sequence: rash?.sequence }]);
  await list.save();
  expect(textsOf(await history(app))).toEqual(['', 'Asthma']);
});

test.for([
  ['deleted', []],
  ['reworded', [{ value: 'Fell at three', eventdate: '03-05-2024' }]],
] as const)(
  'an event that was sent without an answer, and %s by a colleague since, is for the user to decide',
  async ([, left]) => {
    const { app, hospital } = await signedInApp();
    const list = await events(app);
    await userEvent.fill(list.field('[placeholder]'), 'Fell at 3');
    const answer = await hospital.fail('/pt_data/input/update', { silent: true, lost: true });
    const refused = expect(list.save()).rejects.toThrow('could not be saved');
    await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(1);
    const online = await hospital.fail('/pt_data/input/get', { cut: true });
    await answer();
    await refused;
    await online();
    await new Promise(resolve => setTimeout(resolve, 1000)); // the server counts time in seconds
    await atDesktop(app, fields.events, [...left]);

    await expect(list.save()).rejects.toThrow('Events');
    list.flush();
    expect(list.field('.k7r-dm-unseen').textContent).toContain('Fell at 3');
    expect(await hospital.received('/pt_data/input/update')).toHaveLength(2);
    list.field('[aria-label="Delete Fell at 3"]').click();
    await list.save();
    expect(textsOf(await events(app))).toEqual([...left.map(({ value }) => value), '']);
  },
);

test.for([
  ['an event', events, fields.events],
  ['an issue', issues, fields.issues],
] as const)(
  '%s that a colleague has reworded is the same one, and another in its place is not',
  async ([, open, field]) => {
    const { app } = await signedInApp();
    const own = await open(app);
    // Under another name they hear nothing of each other.
    const other = await open(app, { ...field, element_type_id: `0${field.element_type_id}` });
    const rowsOf = ({ jqDom }: typeof own) =>
      [...jqDom.querySelectorAll('textarea')].filter(({ ariaLabel }) =>
        /^(Event|Issue)$/.test(ariaLabel ?? ''),
      );
    const write = async (list: typeof own, place: number, text: string) => {
      const area = rowsOf(list)[place] ?? list.field<'textarea'>('[placeholder^="Add new"]' as 'textarea');
      await userEvent.fill(area, text);
    };
    for (const text of ['Chest pain', 'Dry cough']) {
      await write(other, 2, text);
      await other.save();
      await other.whenReady();
    }
    await own._fetchValue();
    await own.whenReady();

    await write(own, 0, 'Chest pain at night');
    await write(other, 0, 'Chest pain on the left');
    await other.save();
    await expect(own.save()).rejects.toThrow();
    own.flush();
    const told = 'Somebody else has written meanwhile:Chest pain on the left';
    expect(own.field('.k7r-dm-unseen').textContent).toBe(told);
    await own.save();

    await write(own, 1, 'Dry cough, no fever');
    await write(other, 1, 'Hip fracture');
    await other.save();
    await expect(own.save()).rejects.toThrow();
    own.flush();
    const texts = rowsOf(own).map(({ value }) => value);
    expect(texts.toSorted()).toEqual(['Chest pain at night', 'Dry cough, no fever', 'Hip fracture']);
  },
);

test('what a colleague stores while a save waits long for its look stays', async () => {
  const { app, hospital } = await signedInApp();
  const list = await events(app);
  await userEvent.fill(list.field('[placeholder]'), 'Fever');
  const asked = (await hospital.received('/pt_data/input/get')).length;
  await hospital.fail('/pt_data/input/get', { delay: 400, times: 1 });
  const saving = list.save();
  await expect.poll(() => hospital.received('/pt_data/input/get')).toHaveLength(asked + 1);
  await atDesktop(app, fields.events, [{ value: 'Fall' }]);
  await saving;
  expect(textsOf(await events(app)).toSorted()).toEqual(['', 'Fall', 'Fever']);
});

test('a text whose save has lost its answer is not told as failed when a look finds it stored', async () => {
  const { app, hospital } = await signedInApp();
  const text = await codeWord(app);
  const told = page.getByText('Failed to save input data.');
  await userEvent.fill(text.field('textarea'), 'Blue');
  const lift = await hospital.fail('/pt_data/input/update', { lost: true });
  await text.save();
  expect(told.elements()).toEqual([]);
  await lift();
  await hospital.fail('/pt_data/input/update', { cut: true });
  await userEvent.fill(text.field('textarea'), 'Red');
  await expect(text.save()).rejects.toThrow();
  await expect.element(told).toBeVisible();
});

test('a save that a lock has cut off keeps nobody from saving after the next sign-in', async () => {
  const { app, hospital } = await signedInApp();
  app.session = new Session();
  const before = await codeWord(app);
  await userEvent.fill(before.field('textarea'), 'Heron');
  const asked = (await hospital.received('/pt_data/input/get')).length;
  const answer = await hospital.fail('/pt_data/input/get', { silent: true });
  void before.save();
  await expect.poll(() => hospital.received('/pt_data/input/get')).toHaveLength(asked + 1);
  app.endSession();
  await answer();

  app.session = new Session();
  const after = await codeWord(app);
  await userEvent.fill(after.field('textarea'), 'Egret');
  await after.save();
  expect(after.data.unsaved_changes).toBe(false);
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(1);
});
