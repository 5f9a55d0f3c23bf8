import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { taskLimit } from '../records/taskFor';
import { samplePlace } from '../testing/samplePlace';
import { signedInApp } from '../testing/signedInApp';
import { DMHandoffTaskList } from './DMHandoffTaskList';

async function openTasks({ is_read_only = false } = {}) {
  const { app, hospital } = await signedInApp();
  const place = samplePlace('Tasks', { element_type_id: 313, storage_level: 'TEAM' }, { show_day_night: 1 });
  const list = new DMHandoffTaskList(app, { ...place, is_read_only });
  document.body.append(list.render());
  await list.whenReady();

  const rows = () => [...list.jqDom.querySelectorAll<HTMLElement>('li:not([hidden])')];
  const texts = () => rows().map(row => row.querySelector('textarea')?.value);
  const row = (text: string) => {
    const found = rows().find(it => it.querySelector('textarea')?.value.includes(text));
    if (!found) throw new Error(`No task "${text}" among ${texts().join('; ')}`);
    return found;
  };
  const press = (within: ParentNode, action: string) => {
    within.querySelector<HTMLElement>(`[data-action="${action}"]`)?.click();
    list.flush();
  };
  const type = (within: ParentNode, text: string) => {
    const area = within.querySelector('textarea');
    if (!area) throw new Error('Nothing to type in');
    area.value = text;
    area.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const add = (text: string) => {
    const entry = list.jqDom.querySelector('.k7r-dm-task-new');
    if (!entry) throw new Error('No entry line');
    type(entry, text);
    entry.querySelector<HTMLElement>('.k7r-dm-add')?.click();
  };
  /** The updates that the hospital got, each as its tasks. */
  const sent = async () => (await hospital.received('/pt_data/task_list/update')).map(({ tasks }) => tasks);
  /** When this has been loaded so often, and the answer has come. */
  const reloaded = async (loads: number) => {
    // A save that has waited for its look looks once more.
    const received = async () => (await hospital.received('/pt_data/task_list/get')).length;
    await expect.poll(received).toBeGreaterThanOrEqual(loads);
    await list._fetchValue();
    list.flush();
  };
  return { app, hospital, list, texts, row, press, type, add, sent, reloaded };
}

test('only what was changed is sent, and comes back from the hospital', async () => {
  const { app, list, texts, row, press, type, add, sent, reloaded } = await openTasks();
  const told = vi.fn();
  app.mediator.add('test', { onTaskListUpdate: told });
  await list.save();
  expect(await sent()).toEqual([]);

  row('Wean oxygen').querySelector('input')?.click();
  type(row('Call daughter'), 'Call "Ann"');
  press(row('Call "Ann"'), 'time');
  press(row('Repeat chest film'), 'delete');
  add('New: K = 4?');
  add('Not wanted');
  press(row('Not wanted'), 'delete');
  await list.save();

  const [tasks] = await sent();
  expect(tasks).toHaveLength(4);
  expect(tasks).toMatchObject([
    { complete_ind: 1, descr: 'Wean oxygen, goal SpO2 &#61; 92%' },
    { descr: 'Call &#34;Ann&#34;', day_night_ind: 0 },
    { delete_ind: 1 },
    { task_id: 0, descr: 'New: K &#61; 4?', due_date: '31-Dec-2100 23:59:59' },
  ]);
  expect(told).toHaveBeenCalledWith(5101);
  await reloaded(3);
  expect(texts()).toEqual(['Call "Ann"', 'New: K = 4?', 'Wean oxygen, goal SpO2 = 92%']);
  expect(list.jqDom.textContent).toContain('Completed Tasks (1)');
});

test('a failed save can be repeated; what is being written outlasts a reload', async () => {
  const { app, hospital, list, texts, type, row, add, sent, reloaded } = await openTasks();
  const lift = await hospital.fail('/pt_data/task_list/update', { cut: true });
  add('A second try');
  type(row('Wean'), '');
  await expect(list.save()).rejects.toThrow();
  expect(list.data.unsaved_changes).toBe(true);
  await lift();

  type(row('Repeat'), 'Half a sen');
  app.mediator.broadcast('ReloadTasksList', [{ person_id: 5101, service_cd: 21, team_id: 31 }]);
  await reloaded(4);
  expect(texts()).toEqual([
    'Wean oxygen, goal SpO2 = 92%',
    'Call daughter\nafter 5 pm, home number',
    'Half a sen',
    'A second try',
  ]);
  type(row('Wean'), '');
  await list.save();
  expect((await sent()).at(-1)).toMatchObject([{ descr: 'Half a sen' }, { descr: 'A second try' }]);
});

test('discarded changes leave what is stored', async () => {
  const { list, texts, type, row, add, sent } = await openTasks();
  const before = texts();
  add('Nothing');
  type(row('Wean'), 'Something');
  list.discard();
  await list.whenReady();
  expect(texts()).toEqual(before);
  expect(list.data.unsaved_changes).toBe(false);
  expect(await sent()).toEqual([]);
});

test('a task that still stands in the entry line is saved with the others, or discarded with them', async () => {
  const { list, texts, type, sent, reloaded } = await openTasks();
  const entry = () => list.jqDom.querySelector('.k7r-dm-task-new') as HTMLElement;
  type(entry(), 'Not wanted');
  expect(list.data.unsaved_changes).toBe(true);
  list.discard();
  list.flush();
  expect(entry().querySelector('textarea')?.value).toBe('');
  type(entry(), 'Call the family');
  await list.save();
  expect(await sent()).toMatchObject([[{ task_id: 0, descr: 'Call the family' }]]);
  await reloaded(3);
  expect(texts()).toContain('Call the family');
  expect(entry().querySelector('textarea')?.value).toBe('');
  expect(list.data.unsaved_changes).toBe(false);
});

test('a task that is written in while the list loads again keeps the finger and the text', async () => {
  const { hospital, list, texts, row, add, sent, reloaded } = await openTasks();
  const answer = await hospital.fail('/pt_data/task_list/update', { silent: true, times: 1 });
  add('New');
  const saving = list.save();
  await expect.poll(sent).toHaveLength(1);
  const reload = await hospital.fail('/pt_data/task_list/get', { silent: true });
  await answer();
  await saving;
  const [old, added] = [row('Repeat'), row('New')].map(it => it.querySelector('textarea'));
  await userEvent.fill(added ?? list.jqDom, 'New and changed');
  await userEvent.fill(old ?? list.jqDom, 'Daily weight at sev');
  await reload();
  await reloaded(3);
  await userEvent.keyboard('en');
  expect(texts()).toEqual(expect.arrayContaining(['Daily weight at seven', 'New and changed']));
  await list.save();
  expect((await sent()).at(-1)).toMatchObject([
    { descr: 'Daily weight at seven' },
    { descr: 'New and changed' },
  ]);
  expect((await sent()).at(-1)?.every(({ task_id }) => task_id > 0)).toBe(true);
});

test('the dose at the end of a task that was made from an alert stays when its beginning is corrected', async () => {
  const { hospital, list, row, sent } = await openTasks();
  const text = `F/U ${'x'.repeat(taskLimit - 17)} heparin 1250`;
  const data = { ...list._data.data_element, tasks: [{ ...list._data.data_element?.tasks[0], descr: text }] };
  const body = { status: 'OK', data: { k7r_data_out: data } };
  await hospital.fail('/pt_data/task_list/get', { status: 200, body });
  await list._fetchValue();
  list.flush();
  const area = row('F/U').querySelector('textarea');
  area?.focus();
  area?.setSelectionRange(0, 3);
  await userEvent.keyboard('See');
  await list.save();
  expect(await sent()).toMatchObject([[{ descr: text.replace('F/U', 'See') }]]);
});

test('a task that is marked as deleted does not come back', async () => {
  const { hospital, list, texts } = await openTasks();
  const { tasks = [] } = list._data.data_element ?? {};
  const data = {
    ...list._data.data_element,
    tasks: tasks.map((it, i) => ({ ...it, delete_ind: i ? 0 : 1 })),
  };
  const shown = texts();
  await hospital.fail('/pt_data/task_list/get', {
    status: 200,
    body: { status: 'OK', data: { k7r_data_out: data } },
  });
  await list._fetchValue();
  list.flush();
  expect(texts()).toEqual(shown.slice(1));
});

test('a due time that is chosen while the list loads again is kept, and marked where it was chosen', async () => {
  const { hospital, list, row, press, sent } = await openTasks();
  press(row('Repeat'), 'due');
  const menu = () => document.querySelector<HTMLElement>('.k7r-dm-due-dates');
  const pick = () => [...(menu()?.querySelectorAll<HTMLElement>('[data-due]') ?? [])].at(-1);
  const due = pick()?.dataset.due ?? '';
  const { tasks } = list._data.data_element ?? { tasks: [] };
  const [first] = tasks;
  await hospital.fail('/pt_data/task_list/get', {
    status: 200,
    times: 1,
    body: {
      status: 'OK',
      data: {
        k7r_data_out: {
          ...list._data.data_element,
          tasks: [...tasks, { ...first, task_id: 9, descr: 'New' }],
        },
      },
    },
  });
  await list._fetchValue();
  list.flush();
  expect(row('New')).toBeTruthy();
  pick()?.click();
  await list.save();
  expect((await sent()).at(-1)).toMatchObject([{ descr: 'Repeat chest film' }]);

  const openDue = () => press(list.jqDom.querySelector('.k7r-dm-task-new') ?? list.jqDom, 'due');
  openDue();
  pick()?.click();
  openDue();
  expect(menu()?.querySelector('[aria-current]')?.getAttribute('data-due')).toBe(due);
});

test('a task of a chart that stays open over midnight is due today, no longer tomorrow', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { list, texts, row, press } = await openTasks();
  const task = row(texts()[0] ?? '');
  const choose = (within: ParentNode) => {
    press(within, 'due');
    const options = [...document.querySelectorAll<HTMLElement>('.k7r-dm-due-dates [data-due]')];
    options.find(({ textContent }) => textContent?.startsWith('Tomorrow morning'))?.click();
    list.flush();
  };
  choose(task);
  choose(list.jqDom.querySelector('.k7r-dm-task-new') ?? list.jqDom);
  await list.whenReady();
  const tomorrow = /Tomorrow morning/g;
  expect(list.jqDom.textContent?.match(tomorrow)).toHaveLength(2);
  vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
  vi.advanceTimersByTime(60_000);
  await list.whenReady();
  expect(list.jqDom.textContent).not.toMatch(tomorrow);
});

test('who may only read a chart changes no task, also when it stays open over midnight', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { list, texts, row, press } = await openTasks({ is_read_only: true });
  const before = texts();
  vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
  vi.advanceTimersByTime(60_000);
  await list.whenReady();
  press(row(before[0] ?? ''), 'delete');
  expect(texts()).toEqual(before);
});

test('a task can be due today, where the date picker begins', async () => {
  const { list, press } = await openTasks();
  const entry = () => list.jqDom.querySelector('.k7r-dm-task-new') ?? list.jqDom;
  press(entry(), 'due');
  await page.getByLabelText('Other day').click();
  const pick = async () => {
    await userEvent.keyboard('{Enter}');
    return entry().querySelector('[data-action="due"]')?.textContent;
  };
  await expect.poll(pick).toContain(dayjs().format('MM-DD-YYYY'));
});

test("another day can be picked also where the phone's picker begins by filling in today", async () => {
  const { list, press } = await openTasks();
  const due = () => list.jqDom.querySelector('.k7r-dm-task-new [data-action="due"]')?.textContent;
  press(list.jqDom.querySelector('.k7r-dm-task-new') ?? list.jqDom, 'due');
  const field = page.getByLabelText('Other day');
  const fill = (day: dayjs.Dayjs) => {
    const input = field.element() as HTMLInputElement;
    input.value = day.format('YYYY-MM-DD');
    input.dispatchEvent(new Event('change'));
  };
  fill(dayjs());
  await expect.element(field).toBeInTheDocument();
  const day = dayjs().add(9, 'day');
  fill(day);
  await expect.element(field).not.toBeInTheDocument();
  expect(due()).toContain(day.format('MM-DD-YYYY'));
});

test('a due day that is typed counts when the user goes on, not with its first figure', async () => {
  const { list, row, press } = await openTasks();
  const due = () => row('Wean oxygen').querySelector('[data-action="due"]')?.textContent?.trim();
  const before = due();
  press(row('Wean oxygen'), 'due');
  document.querySelector<HTMLElement>('.k7r-dm-due-dates input')?.focus();
  const day = dayjs().add(40, 'days');
  await userEvent.keyboard(day.format('MMDDYYYY'));
  expect(due()).toBe(before);
  await userEvent.keyboard('{Enter}');
  list.flush();
  expect(due()).toContain(day.format('MM-DD-YYYY'));

  press(row('Wean oxygen'), 'due');
  document.querySelector<HTMLElement>('.k7r-dm-due-dates input')?.focus();
  await userEvent.keyboard(`${dayjs().add(50, 'days').format('MMDDYYYY')}{Escape}`);
  list.flush();
  expect(due()).toContain(day.format('MM-DD-YYYY'));
});
