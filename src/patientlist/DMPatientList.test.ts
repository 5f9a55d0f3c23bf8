import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ask } from '../app/requests/ask';
import { DMInboxCriticalResultsBanner } from '../inbox/DMInboxCriticalResultsBanner';
import { type PatientRowRecord, readPatients, readProviders, type TaskRecord } from '../records/records';
import { tasksOf } from '../records/tasks';
import { K7R_Analytics_Logger, registerScreens } from '../start';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { closePopup, loadMask, markup } from '../ui';
import { DMPatientList } from './DMPatientList';
import { readOptions } from './options';
import { completeTasksRequest } from './PendingTicks';
import { removalDialog } from './removalDialog';
import { removalRequest } from './selection';

beforeEach(() => localStorage.clear());

/** The list of a user who has chosen four teams. */
async function openList({ userId = 1001 } = {}) {
  const { app, hospital } = await signedInApp();
  app.userId = userId;
  app.userPrefs = await ask(app, '/user/prefs/get', {});
  const selectors = { _refreshListContentRoleSelectors: vi.fn() };
  const list = new DMPatientList(app, selectors, {
    view_selected: 'Night',
    option_menu_config: readOptions(localStorage, {}),
  });
  const pending = vi.fn();
  app.mediator.add('Pending', { onUpdatePatientItemTask: pending });
  onTestFinished(() => list.destroy()); // or it would load its patients again in later tests
  list.render();
  await list.whenReady();
  const elementOf = ({ person_id, team_id, sub_team_id }: PatientRowRecord) => {
    const name = `k7r-jq-dm-patient-list-item-${person_id}-${team_id}-${sub_team_id}`;
    return list.jqDom.getElementsByClassName(name)[0] as HTMLElement;
  };
  const listed = () => list._data.patient_list ?? [];
  return {
    app,
    hospital,
    list,
    selectors,
    listed,
    rows: (name: string) =>
      listed()
        .filter(row => row.patient_name.startsWith(name))
        .map(ptData => ({
          ptData,
          get jqDom() {
            return elementOf(ptData); // a new one with each drawing
          },
        })),
    /** Ticks a task in the patient's row, or all of them. */
    tick(row: PatientRowRecord, task?: TaskRecord) {
      const boxes = task ? `[data-task-id="${task.task_id}"]` : '[data-task-id]';
      for (const box of elementOf(row).querySelectorAll<HTMLInputElement>(boxes)) {
        box.checked = true;
        box.dispatchEvent(new Event('change', { bubbles: true }));
      }
    },
    isPending: () => pending.mock.lastCall?.[0] ?? false,
    /** The last names on screen. */
    names: () =>
      [...list.jqDom.querySelectorAll('.k7r-dm-patient-name')].map(name => name.textContent?.split(',')[0]),
  };
}

test("each team's tasks of a patient are read for themselves, and stay in that team's row", async () => {
  const { app, hospital, rows } = await openList();
  const [blue, gold] = rows('BIRCHLEY').map(row => row.ptData);
  if (!blue || !gold) throw new Error('Both teams list the patient');
  const ticked = { row: gold, taskIds: tasksOf(gold).map(task => task.task_id) };
  await ask(app, '/pt_data/task_list/update', completeTasksRequest(ticked, 1001), { isWrite: true });
  app.mediator.broadcast('TaskListUpdate', [gold.person_id]);
  await expect.poll(() => rows('BIRCHLEY')[1]?.jqDom.textContent).not.toContain('Mark the edge');
  expect(rows('BIRCHLEY')[0]?.jqDom.textContent).toContain('Mark the edge');
  const asked = () => hospital.received('/pt_data/task_list/get');
  await expect.poll(async () => new Set((await asked()).map(it => it.team_id))).toEqual(new Set([31, 32]));
});

test("what is completed for a whole service leaves the rows of the patient's other teams, too", async () => {
  const { app, rows, tick } = await openList();
  const [blue, gold] = rows('BIRCHLEY').map(row => row.ptData);
  if (!blue || !gold) throw new Error('Both teams list the patient');
  const inBoth = { row: gold, taskIds: tasksOf(gold).map(task => task.task_id) };
  await ask(app, '/pt_data/task_list/update', completeTasksRequest(inBoth, 1001), { isWrite: true });
  tick(blue);
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => rows('BIRCHLEY')[1]?.jqDom.textContent).not.toContain('Mark the edge');
});

test("an older answer, of a patient's tasks or of the teams, never replaces a newer one", async () => {
  const { app, hospital, list, rows } = await openList();
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  if (!row) throw new Error('The patient is on the list');
  const answerTasks = await hospital.fail('/pt_data/task_list/get', { silent: true, times: 1 });
  app.mediator.broadcast('TaskListUpdate', [row.person_id]);
  await expect.poll(() => hospital.received('/pt_data/task_list/get')).toHaveLength(1);
  const ticked = { row, taskIds: tasksOf(row).map(task => task.task_id) };
  await ask(app, '/pt_data/task_list/update', completeTasksRequest(ticked, 1001), { isWrite: true });
  app.mediator.broadcast('TaskListUpdate', [row.person_id]);
  await expect.poll(() => tasksOf(row)).toHaveLength(0);

  const answerTeams = await hospital.fail('/team/info/get', { silent: true, times: 1 });
  list._fetchTeamInfo();
  await expect.poll(() => hospital.received('/team/info/get')).toHaveLength(2);
  app.userPrefs.team_list = [];
  list._fetchTeamInfo();
  await expect.poll(() => list._data.team_info).toEqual([]);

  await answerTasks();
  await answerTeams();
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(tasksOf(row)).toHaveLength(0);
  expect(list._data.team_info).toEqual([]);
});

test('acuity and follow-up change in every row that shows them', async () => {
  const { app, list, rows } = await openList();
  const [whole, nights] = rows('OAKENSHIRE');
  if (!whole || !nights) throw new Error('The team lists the patient twice');
  app.mediator.broadcast('ChangeAcuityInd', [3, whole.ptData.person_id, 32, '']);
  app.mediator.broadcast('OvernightFollowupUpdated', [whole.ptData.person_id, 1]);
  await list.whenReady();
  for (const { jqDom } of [whole, nights]) {
    expect(jqDom.textContent).toContain('Unstable');
    expect(jqDom.querySelector('[aria-label="Follow up overnight"]')).not.toBeNull();
  }
});

test('a follow-up that ends stands on in a row that the role filter hides', async () => {
  const { app, list, rows } = await openList();
  const [blue, gold] = rows('BIRCHLEY').map(row => row.ptData);
  if (!blue || !gold) throw new Error('Both teams list the patient');
  const choose = (providers: object[]) => {
    const primaryContactProvidersSelected = readProviders({ providers });
    const others = { teamAttendingProvidersSelected: [], teamConfigurationSelected: {} };
    app.mediator.broadcast('NavPanelRoleFilterSelected', [
      [],
      { primaryContactProvidersSelected, ...others },
    ]);
  };
  app.mediator.broadcast('OvernightFollowupUpdated', [blue.person_id, 1]);
  gold.roles = [];
  choose(blue.roles.map(role => ({ parent_entity_id: role.assign_parent_entity_id })));
  app.mediator.broadcast('OvernightFollowupUpdated', [blue.person_id, 0]);
  choose([]);
  await list.whenReady();
  const eyes = rows('BIRCHLEY').map(({ jqDom }) => jqDom.querySelector('[aria-label="Follow up overnight"]'));
  expect(eyes).toEqual([null, expect.any(Element)]);
});

test('a patient who is listed for a team and for a part of it stands there in different words, also after a reload', async () => {
  const { app, hospital, list, rows } = await openList();
  const teams = () =>
    rows('OAKENSHIRE').map(({ jqDom }) => jqDom.querySelector('.k7r-dm-patient-list-item-team')?.textContent);
  await expect.poll(teams).toEqual(['Medicine Gold', 'Medicine Gold - Nights']);
  const nights = rows('OAKENSHIRE').flatMap(({ ptData }) => (ptData.sub_team ? ptData : []));
  const question = removalDialog(nights, { onRemove: vi.fn(), onCancel: vi.fn() });
  expect(question.textContent).toContain('Medicine Gold - Nights');
  const answer = await hospital.fail('/sub_team/list/get', { silent: true });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => hospital.received('/sub_team/list/get')).toHaveLength(2);
  await list.whenReady();
  expect(teams()).toEqual(['Medicine Gold', 'Medicine Gold - Nights']);
  await answer();
});

test.each([
  ['tells them from a namesake', 'GARROWBY', 'F 34y 5W 3'],
  ['names no bed that they have left', 'JESMONDALE', 'M 64y - -'],
])("a patient's menu, which covers the row, %s", async (_what, name, details) => {
  const { rows } = await openList();
  rows(name)[0]?.jqDom.querySelector<HTMLElement>('[data-action="more"]')?.click();
  await expect.element(page.getByText(details)).toBeVisible();
  closePopup();
});

test('what changes while the list is loaded is asked for once more', async () => {
  const { app, hospital, rows } = await openList();
  const { person_id = 0 } = rows('ABERNALD')[0]?.ptData ?? {};
  app.mediator.broadcast('PatientAdded');
  app.mediator.broadcast('TaskListUpdate', [person_id]);
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(3);
});

test('ticks of a patient who has left the list are named, and go with Discard', async () => {
  const { app, hospital, rows, tick, isPending } = await openList();
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  if (!row) throw new Error('The patient is on the list');
  const noted = vi.fn();
  app.mediator.add('test', { onPtListNoted: noted });
  const told = vi.spyOn(app, 'showNotification');
  tick(row);
  await ask(app, '/pt_list/pt/remove', removalRequest(row, 1001), { isWrite: true });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => noted.mock.lastCall?.[0].stray_ticks).toBe('TAKEMORI, HANAKO');

  await hospital.fail('/pt_data/task_list/get', { refused: 'Not on the team' });
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => String(told.mock.lastCall?.[0])).toContain('Still ticked: <b>TAKEMORI, HANAKO</b>');
  app.mediator.broadcast('RequestToDiscardChanges');
  expect(isPending()).toBe(false);
  expect(noted.mock.lastCall?.[0].stray_ticks).toBe('');
});

test.each([
  ['', async () => {}],
  [
    ', also when the list has shown it since',
    async ({ app, rows }: Awaited<ReturnType<typeof openList>>) => {
      app.mediator.broadcast('RequestToReloadPatients');
      await expect.poll(() => rows('TAKEMORI')[0]?.jqDom.textContent).toContain('Hold the heparin');
    },
  ],
])('a task that a colleague has reworded since it was ticked is not completed%s', async (_, meanwhile) => {
  const list = await openList();
  const { app, hospital, rows, tick, isPending } = list;
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  const [task] = row ? tasksOf(row) : [];
  if (!row || !task) throw new Error('The patient has a task');
  const colleagues = completeTasksRequest({ row, taskIds: [task.task_id] }, 1002);
  for (const change of colleagues.tasks)
    Object.assign(change, { descr: 'Hold the heparin', complete_ind: 0 });
  await ask(app, '/pt_data/task_list/update', colleagues, { isWrite: true });

  const told = vi.spyOn(app, 'showNotification');
  tick(row);
  await meanwhile(list);
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => String(told.mock.lastCall?.[0])).toContain('read again: <b>TAKEMORI, HANAKO</b>');
  expect(told.mock.lastCall?.[1]?.timeout).toBeGreaterThan(4000); // twenty words, and whose it is comes last
  expect(rows('TAKEMORI')[0]?.jqDom.textContent).toContain('Hold the heparin');
  expect(isPending()).toBe(false);
  expect(await hospital.received('/pt_data/task_list/update')).toHaveLength(1);

  // One whose answer gets lost is done.
  tick(row);
  await hospital.fail('/pt_data/task_list/update', { lost: true });
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => told.mock.lastCall?.[0]).toBe('All changes saved successfully.');
});

test('after a failed save the row shows what colleagues have written in it meanwhile', async () => {
  const { app, hospital, rows, tick, isPending } = await openList();
  const [row] = rows('ABERNALD').map(({ ptData }) => ptData);
  const [task, other] = row ? tasksOf(row) : [];
  if (!row || !task || !other) throw new Error('The patient has two tasks');
  const colleagues = completeTasksRequest({ row, taskIds: [other.task_id] }, 1002);
  for (const change of colleagues.tasks)
    Object.assign(change, { descr: 'Only when febrile', complete_ind: 0 });
  await ask(app, '/pt_data/task_list/update', colleagues, { isWrite: true });
  tick(row, task);
  await hospital.fail('/pt_data/task_list/update', { status: 503 });
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => rows('ABERNALD')[0]?.jqDom.textContent).toContain('Only when febrile');
  expect(isPending()).toBe(true);
});

test("a colleague's event does not uncover the page while ticks are being saved", async () => {
  const { app, hospital, list, rows, tick } = await openList();
  const page = markup`<div class="ui-page"></div>`.toElement();
  page.append(list.jqDom);
  app.openPage(page);
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  if (row) tick(row);
  const answer = await hospital.fail('/pt_data/task_list/update', { silent: true });
  app.mediator.broadcast('RequestToSaveChanges');
  app.mediator.broadcast('UserJoinTeam');
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(2);
  await expect.poll(() => list._data.patient_list).not.toBeNull();
  expect(loadMask.count(page)).toBe(1);
  await answer();
  await expect.poll(() => loadMask.count(page)).toBe(0);
});

test('a save ends when the saved lines have left, so that none moves later under a finger', async () => {
  const { app, rows, tick } = await openList();
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  if (!row) throw new Error('The patient is on the list');
  tick(row);
  const told = vi.spyOn(app, 'showNotification');
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => told.mock.lastCall).toBeDefined();
  expect(rows('TAKEMORI')[0]?.jqDom.querySelector('[data-task-id]')).toBeNull();
});

test("a patient's first task, added since the list was loaded, is completed in the list that it has begun", async () => {
  const { app, hospital, rows, tick } = await openList();
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  const [field] = row?.handoff_fields ?? [];
  if (!row || !field) throw new Error('The patient has a task');
  const { data_patient_id } = field;
  field.data_patient_id = 0; // as long as there was no task
  tick(row);
  app.mediator.broadcast('RequestToSaveChanges');
  await expect
    .poll(() => hospital.received('/pt_data/task_list/update'))
    .toMatchObject([{ data_patient_id }]);
});

test('a task that is saved while the list is loaded does not come back as open', async () => {
  const { app, hospital, rows, tick, isPending } = await openList();
  const [row] = rows('TAKEMORI').map(({ ptData }) => ptData);
  if (!row) throw new Error('The patient is on the list');
  tick(row);
  const answerFirst = await hospital.fail('/pt_list/get', { silent: true, times: 1 });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(2);
  const told = vi.spyOn(app, 'showNotification');
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => told.mock.lastCall?.[0]).toBe('All changes saved successfully.');
  await answerFirst();
  await expect.poll(() => rows('TAKEMORI')[0]?.ptData).not.toBe(row);
  expect(rows('TAKEMORI')[0]?.jqDom.querySelector('[data-task-id]')).toBeNull();
  expect(isPending()).toBe(false);
});

test('a choice of roles narrows the loaded patients and lifts again; the order and removals stay', async () => {
  const { app, list, selectors, rows, names } = await openList();
  list._applySort('PATIENT_NAME', 'DSC');
  await list.whenReady();
  const [patients, providers] = selectors._refreshListContentRoleSelectors.mock.lastCall ?? [];
  const everyone = names();
  const contact = rows('ABERNALD')[0]?.ptData.roles[0]?.assign_parent_entity_id;
  const filters = {
    primaryContactProvidersSelected: providers.filter(
      (provider: { parent_entity_id: number }) => provider.parent_entity_id === contact,
    ),
    teamAttendingProvidersSelected: [],
    teamConfigurationSelected: {},
  };
  app.mediator.broadcast('NavPanelRoleFilterSelected', [patients, filters]);
  await list.whenReady();
  expect(names()).toEqual(['PENNYWICK', 'ILLINGFORD', 'ABERNALD']);

  for (const { ptData } of rows('ABERNALD')) ptData.selected = true;
  app.mediator.broadcast('RequestToRemovePatients');
  await page.getByRole('button', { name: 'Remove' }).click();
  await expect.poll(() => rows('ABERNALD')).toEqual([]);
  const none = { ...filters, primaryContactProvidersSelected: [] };
  app.mediator.broadcast('NavPanelRoleFilterSelected', [patients, none]);
  await list.whenReady();
  expect(names()).toEqual(everyone.filter(name => name !== 'ABERNALD'));
});

test('what a search or a choice of roles hides comes back unselected, and so does its box', async () => {
  const { app, list } = await openList();
  const counted = vi.fn();
  app.mediator.add('test', { onCountTotalNumberOfSelectedPatients: counted });
  const search = (text: string) => () => app.mediator.broadcast('NewPtListFilter', [text]);
  const choose = (primaryContact?: number) => () => {
    const providers = primaryContact ? [{ parent_entity_id: primaryContact }] : [];
    const filters = {
      primaryContactProvidersSelected: readProviders({ providers }),
      teamAttendingProvidersSelected: [],
      teamConfigurationSelected: {},
    };
    app.mediator.broadcast('NavPanelRoleFilterSelected', [[], filters]);
  };
  list.jqDom.querySelector<HTMLElement>('[data-action="more"]')?.click();
  await page.getByRole('button', { name: 'Select patients' }).click();
  for (const { hide, bringBack, left } of [
    { hide: search('calderwick'), bringBack: search(''), left: 2 },
    { hide: choose(2001), bringBack: choose(), left: 3 },
  ]) {
    app.mediator.broadcast('ChangeSelectedPatients', [true]);
    for (const step of [hide, bringBack]) {
      step();
      await list.whenReady();
    }
    expect(list.jqDom.querySelectorAll('.k7r-jq-dm-pt-list-cell-select-checkbox:checked')).toHaveLength(left);
    expect(counted.mock.lastCall?.[0]).toBe(left);
  }
});

test('a minute after midnight the rows, and the filter, tell the days anew', async () => {
  onTestFinished(() => void vi.useRealTimers());
  const noon = new Date().setHours(12); // so that a day and a minute cross one midnight
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'], now: noon });
  const { app, hospital, list, rows, names } = await openList();
  app.mediator.broadcast('PatientListViewUpdated', ['Day']);
  const leaves = () => rows('BIRCHLEY')[0]?.jqDom.textContent;
  expect(leaves()).toContain('TMR');
  const green = 2;
  app.mediator.broadcast('UpdatePtListDischargeFilter', [green]);
  await list.whenReady();
  expect(names()).toContain('ABERNALD');
  const noted = vi.fn();
  app.mediator.add('test', { onPtListNoted: noted });
  await hospital.fail('/pt_list/get', { refused: 'Busy' });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toMatch(/^\d\d:\d\d$/);
  vi.setSystemTime(Date.now() + 86_400_000);
  vi.advanceTimersByTime(60_000);
  await list.whenReady();
  expect(leaves()).toContain('TDY');
  expect(names()).not.toContain('ABERNALD');
  expect(noted.mock.lastCall?.[0].outdated_since).toMatch(/^\d\d\/\d\d \d\d:\d\d$/);
});

test('patients loaded in the Task List view are in order in the others', async () => {
  const { app, list, names } = await openList();
  list._applySort('LOCATION', 'DSC');
  await list.whenReady();
  const inOrder = names();
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  app.mediator.broadcast('PatientAdded');
  await list.whenReady();
  await expect.poll(() => list._data.patient_list).not.toBeNull();
  app.mediator.broadcast('PatientListViewUpdated', ['Day']);
  expect(names()).toEqual(inOrder);
});

test('the patient who is read stays there in the other view, and with other options; tasks begin with the first, also in a new order', async () => {
  const { app, list, rows } = await openList();
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  const top = () => rows('MERROWDALE')[0]?.jqDom.getBoundingClientRect().top;
  scrollBy(0, (top() ?? 0) - 20);
  app.mediator.broadcast('PatientListViewUpdated', ['Day']);
  expect(top()).toBeCloseTo(20, -1);
  const { option_menu_config: options } = list._data;
  app.mediator.broadcast('OptionMenuConfigUpdated', [{ ...options, show_task_list_day: true }]);
  expect(top()).toBeCloseTo(20, -1);

  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  expect(scrollY).toBe(0);
  scrollTo(0, 500);
  app.mediator.broadcast('SortTaskList', ['LOCATION', 'ASC']);
  expect(scrollY).toBe(0);
});

/** Beside the usual patients there are more than a hundred of this name. */
async function openLongList(patient_name: string) {
  const opened = await openList();
  const { app, rows } = opened;
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  const others = [1, 2, 3, 4].flatMap(copy =>
    reply.patients.map(row => ({ ...row, person_id: copy * 1e6 + Number(row.person_id), patient_name })),
  );
  answerBy(app, { '/pt_list/get': () => ({ ...reply, patients: [...reply.patients, ...others] }) });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => rows('').length).toBeGreaterThan(100);
  return opened;
}

test.each([
  ['on a long list', 844, 20],
  ['who fills the screen', 160, -40],
])('a patient %s stays in sight in the other view', async (_which, height, place) => {
  const { app, list, rows } = await openLongList('A');
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(390, height);
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());

  const top = () => rows('BIRCHLEY')[0]?.jqDom.getBoundingClientRect().top ?? 0;
  const drawn = () => new Promise(resolve => setTimeout(resolve, 100));
  for (let step = 0; step < 3; step++) {
    scrollBy(0, top() - place); // what comes into sight gets another height
    await drawn();
  }
  app.mediator.broadcast('PatientListViewUpdated', ['Day']);
  await drawn();
  expect(top()).toBeCloseTo(Math.max(place, 0), -1);
});

test('in a long Task List the task that is read stays there when the panel of the teams closes', async () => {
  const { app, list } = await openList();
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  const patients = [1, 2, 3, 4, 5].flatMap(copy =>
    reply.patients.map(row => ({ ...row, person_id: copy * 1e6 + Number(row.person_id) })),
  );
  answerBy(app, { '/pt_list/get': () => ({ ...reply, patients }) });
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  app.mediator.broadcast('PatientAdded');
  const tasks = () => [...list.jqDom.querySelectorAll('.k7r-dm-patient-task-list-item')];
  await expect.poll(() => tasks().length).toBeGreaterThan(100);
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(220, 844); // where rows are higher than the browser guesses
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());

  const drawn = () => new Promise(resolve => setTimeout(resolve, 100));
  for (let step = 0; step < 5; step++) {
    scrollBy(0, 800);
    await drawn();
  }
  const inSight = () => tasks().findIndex(row => row.getBoundingClientRect().top > 0);
  const before = inSight();
  expect(before).toBeGreaterThan(10);
  const none = { primaryContactProvidersSelected: [], teamAttendingProvidersSelected: [] };
  app.mediator.broadcast('NavPanelRoleFilterSelected', [[], { ...none, teamConfigurationSelected: {} }]);
  await drawn();
  expect(inSight()).toBe(before);
});

test('the task that is read stays there when one above it has been saved', async () => {
  const { app, list } = await openList();
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  const tasks = () => [...list.jqDom.querySelectorAll('.k7r-dm-patient-task-list-item')];
  const count = tasks().length;
  tasks()[0]?.querySelector<HTMLElement>('[data-task-id]')?.click();
  const read = tasks()[9]?.textContent;
  const top = () =>
    tasks()
      .find(row => row.textContent === read)
      ?.getBoundingClientRect().top;
  scrollBy(0, (top() ?? 0) - 20);
  app.mediator.broadcast('RequestToSaveChanges');
  await expect.poll(() => tasks().length).toBe(count - 1);
  expect(top()).toBeCloseTo(20, -1);
});

test('the tasks that are read stay there when the first of them has been put off, and stands further down', async () => {
  const { app, list } = await openList();
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  const tasks = () => [...list.jqDom.querySelectorAll<HTMLElement>('[data-task-id]')];
  const [first, next] = tasks().slice(3, 5);
  const top = (task?: HTMLElement) =>
    tasks()
      .find(it => it.dataset.taskId === task?.dataset.taskId)
      ?.getBoundingClientRect().top ?? 0;
  scrollBy(0, top(first) - 20);
  const before = top(next);
  const isFirst = ({ task_id }: TaskRecord) => String(task_id) === first?.dataset.taskId;
  const patients = readPatients(reply);
  for (const task of patients.flatMap(tasksOf).filter(isFirst)) task.due_date = '12-31-2100 23:59:59';
  answerBy(app, { '/pt_list/get': () => ({ ...reply, patients }) });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => top(first)).toBeGreaterThan(1000);
  expect(top(next)).toBeCloseTo(before, -1);
});

test('a scroll through the tasks goes on while they are loaded again', async () => {
  const { app, list } = await openList();
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  scrollTo(0, 100);
  scrollTo({ top: 900, behavior: 'smooth' });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => scrollY).toBe(900);
});

/** What a finger hits where this stands now, once something else stands there. */
function nextAt(element: Element): Promise<Element | null> {
  const { x, y, width, height } = element.getBoundingClientRect();
  const hit = () => document.elementFromPoint(x + width / 2, y + height / 2);
  expect(element.contains(hit())).toBe(true);
  return new Promise(resolve => {
    const drawn = new MutationObserver(() => element.contains(hit()) || resolve(hit()));
    drawn.observe(document.body, { childList: true, subtree: true });
    onTestFinished(() => drawn.disconnect());
  });
}

test('a task that has come in the place of another one takes no tap that was meant for that', async () => {
  const { app, list } = await openList();
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  app.mediator.broadcast('PatientListViewUpdated', ['Task List']);
  const box = list.jqDom.querySelector<HTMLElement>('[data-task-id]');
  const next = nextAt(box ?? list.jqDom);
  const patients = readPatients(reply);
  const isDone = ({ task_id }: TaskRecord) => String(task_id) === box?.dataset.taskId;
  for (const task of patients.flatMap(tasksOf).filter(isDone)) task.task_id = 999_999;
  answerBy(app, { '/pt_list/get': () => ({ ...reply, patients }) });
  app.mediator.broadcast('PatientAdded');
  expect((await next)?.closest('li')).toBeNull();
});

test('a task that is added to a patient takes no tap that was meant for the next one', async () => {
  const { app, list, rows } = await openList();
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  const [row, below] = [rows('ABERNALD')[0], rows('BIRCHLEY')[0]];
  if (!row || !below) throw new Error('Both are on the list');
  const next = nextAt(below.jqDom.querySelector('.k7r-dm-patient-name') ?? below.jqDom);
  const tasks = tasksOf(row.ptData);
  const added = tasks.slice(0, 1).map(task => ({ ...task, task_id: 999_999 }));
  answerBy(app, { '/pt_data/task_list/get': () => ({ tasks: [...tasks, ...added] }) });
  app.mediator.broadcast('TaskListUpdate', [row.ptData.person_id]);
  expect((await next)?.closest('button, label')).toBeNull();
});

test('in a long list, too, a row that is drawn anew moves no other, and holds up no tap', async () => {
  const { app, list, rows } = await openLongList('Z');
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  await new Promise(resolve => setTimeout(resolve, 500));
  const [row, next] = [rows('ABERNALD')[0], rows('BIRCHLEY')[0]?.jqDom];
  const name = next?.querySelector('.k7r-dm-patient-name');
  if (!row || !next || !name) throw new Error('Both are on the list');
  vi.spyOn(next, 'matches').mockReturnValue(true); // under a finger
  const { x, y } = name.getBoundingClientRect();
  const former = row.jqDom;
  const drawn = new Promise<void>(resolve => {
    const observer = new MutationObserver(() => former.isConnected || resolve());
    observer.observe(list.jqDom, { childList: true, subtree: true });
    onTestFinished(() => observer.disconnect());
  });
  app.mediator.broadcast('TaskListUpdate', [row.ptData.person_id]);
  await drawn;
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame);
  expect(document.elementFromPoint(x + 5, y + 5)).toBe(name);
});

test('when a task has left its row, the next one there takes no tap that was meant for it', async () => {
  const { app, list, rows } = await openList();
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  const [row] = rows('ABERNALD');
  if (!row) throw new Error('The patient is on the list');
  const next = nextAt(row.jqDom.querySelector('[data-task-id]') ?? row.jqDom);
  const tasks = tasksOf(row.ptData).slice(1);
  answerBy(app, { '/pt_data/task_list/get': () => ({ tasks }) });
  app.mediator.broadcast('TaskListUpdate', [row.ptData.person_id]);
  expect((await next)?.closest('button, label')).toBeNull();
});

test('who chooses an order before the patients have come finds them in it', async () => {
  const { app, hospital, list } = await openList();
  const answer = await hospital.fail('/pt_list/get', { silent: true });
  const { option_menu_config } = list._data;
  const selectors = { _refreshListContentRoleSelectors: vi.fn() };
  const slow = new DMPatientList(app, selectors, { view_selected: 'Day', option_menu_config });
  slow.render();
  app.mediator.broadcast('OpenSortListPopup');
  await page.getByRole('radio', { name: 'Location' }).click();
  await page.getByRole('button', { name: 'Descending' }).click();
  await answer();
  await expect.poll(() => slow._data.patient_list?.[0]?.patient_name).toMatch('QUILLMORE');
});

test('who could not load the list is not asked about it again when they save a plan in a chart', async () => {
  const { app, hospital, list } = await openList();
  await hospital.fail('/pt_list/get', { cut: true });
  const { option_menu_config } = list._data;
  const selectors = { _refreshListContentRoleSelectors: vi.fn() };
  new DMPatientList(app, selectors, { view_selected: 'Day', option_menu_config }).render();
  await page.getByRole('button', { name: 'Go back' }).click();
  const asked = await hospital.received('/pt_list/get');
  app.mediator.broadcast('RequestToReloadPatients');
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(await hospital.received('/pt_list/get')).toEqual(asked);
});

test('a list that could not be loaded again is tried each minute, unless that would ask for the password', async () => {
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app, hospital } = await openList();
  const noted = vi.fn();
  app.mediator.add('test', { onPtListNoted: noted });
  const lift = await hospital.fail('/pt_list/get', { cut: true });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toMatch(/^\d\d:\d\d$/);
  const told = noted.mock.calls.length;
  const failed = vi.spyOn(app, 'reportFailure');
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => failed).toHaveBeenCalled();
  expect(noted).toHaveBeenCalledTimes(told); // each note would be read aloud again
  await lift();
  const asked = await hospital.received('/pt_list/get');
  app.password = null;
  vi.advanceTimersByTime(60_000);
  expect(noted.mock.lastCall?.[0].is_loading).toBe(false);
  expect(await hospital.received('/pt_list/get')).toEqual(asked);
  app.password = 'demo';
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toBe('');
});

test('who comes back to an old list has it loaded at once, also while a try that nobody has asked for hangs', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app, hospital } = await openList();
  const noted = vi.fn();
  app.mediator.add('test', { onPtListNoted: noted });
  const lift = await hospital.fail('/pt_list/get', { cut: true });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toMatch(/^\d\d:\d\d$/);
  await lift();
  const answer = await hospital.fail('/pt_list/get', { silent: true, times: 1 });
  const asked = (await hospital.received('/pt_list/get')).length;
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => hospital.received('/pt_list/get')).toHaveLength(asked + 1);
  vi.setSystemTime(Date.now() + 10 * 60_000);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toBe('');
  await answer();
});

test('who chooses other teams no longer reads how old the patients of the former ones are', async () => {
  const { app, hospital, list } = await openList();
  const noted = vi.fn();
  app.mediator.add('test', { onPtListNoted: noted });
  await hospital.fail('/pt_list/get', { refused: 'Busy' });
  app.mediator.broadcast('PatientAdded');
  await expect.poll(() => noted.mock.lastCall?.[0].outdated_since).toMatch(/^\d\d:\d\d$/);
  app.userPrefs = { ...app.userPrefs, nav_history: [] };
  app.mediator.broadcast('UserPrefsUpdated');
  await expect.poll(() => list._data.has_errors).toBe(true);
  expect(noted.mock.lastCall?.[0].outdated_since).toBe('');
});

test('the order turns round with a second tap, is remembered, and refuses what is no order', async () => {
  const { app, list, names } = await openList();
  const sorted = vi.fn();
  app.mediator.add('test', { onTaskListSortUpdated: sorted });
  for (const direction of ['ASC', 'DSC']) {
    list._applySort('LOCATION');
    expect(sorted).toHaveBeenLastCalledWith('LOCATION', direction);
  }
  await list.whenReady();
  expect(names()[0]).toBe('QUILLMORE');
  expect(() => list._applySort('GENDER')).toThrow("invalid column type 'GENDER'");

  app.mediator.broadcast('PatientAdded');
  await list.whenReady();
  await expect.poll(() => names()[0]).toBe('QUILLMORE');
});

test('above a wide list the column by which it is sorted is marked, also after a tap there', async () => {
  const { list } = await openList();
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1280, 800);
  document.body.append(list.jqDom);
  onTestFinished(() => list.jqDom.remove());
  for (const direction of ['ascending', 'descending']) {
    await page.getByRole('button', { name: 'Location' }).click();
    const marked = page.getByRole('button', { name: `Location ${direction}`, pressed: true });
    await expect.element(marked).toHaveFocus();
  }
});

test.each(['from the list', 'for who comes back to it later'])(
  'missing team information that another failure answered for is asked for again %s',
  async how => {
    const { app, hospital, list, names } = await openList();
    const lift = await hospital.fail('/team/info/get', { refused: 'No answer' });
    app.openPage(markup`<div class="ui-page"></div>`.toElement());
    app.showNetworkErrorDialog(vi.fn(), vi.fn());
    app.mediator.broadcast('UserPrefsUpdated');
    await expect.poll(() => app.listNetworkErrorDialogs).toHaveLength(2);
    await lift();
    app.goBack();
    const tryAgain = () => list.jqDom.querySelector<HTMLElement>('.k7r-jq-dm-patient-list-try-again');
    await expect.poll(tryAgain).not.toBeNull();
    if (how === 'from the list') tryAgain()?.click();
    else {
      vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 10 * 60_000);
      onTestFinished(() => void vi.restoreAllMocks());
    }
    const comeBack = () => document.dispatchEvent(new Event('visibilitychange')); // perhaps while they are still on their way
    await expect.poll(() => comeBack() && names().length).toBeGreaterThan(20);
  },
);

test('an empty list tells a user without teams what to do', async () => {
  const { list } = await openList({ userId: 1002 });
  expect(list.jqDom.textContent).toMatch(
    /Your patient list is empty.\s+You have not selected your rounding team./,
  );
});

test('unread critical results show until they are read', async () => {
  registerScreens({ DMInboxCriticalResultsBanner });
  const { app, list, rows } = await openList();
  const [row] = rows('ABERNALD');
  const banner = () => list.jqDom.textContent?.includes('Unread Critical Results in Inbox');
  for (const important of [1, 0]) {
    app.mediator.broadcast('NewUnreadItemsCount', [2, important]);
    await list.whenReady();
    expect(banner()).toBe(important === 1);
  }
  expect(row?.jqDom.isConnected || list.jqDom.contains(row?.jqDom ?? null)).toBe(true);
});

test('a load leaves one entry in the access log, and a usage event for each chosen service', async () => {
  const logged = vi.spyOn(K7R_Analytics_Logger, 'logUsage');
  const { hospital, listed, names } = await openList();
  await expect.poll(() => hospital.received('/log_hipaa')).toHaveLength(1);
  expect((await hospital.received('/log_hipaa'))[0]?.patients).toHaveLength(names().length);
  const events = logged.mock.calls.map(([, event, persons, services]) => [
    event,
    services?.[0]?.usage_val_num,
    persons?.length,
  ]);
  const patientsOf = (service: number) => listed().filter(row => row.service_cd === service).length;
  expect(events).toEqual([21, 22, 23].map(service => ['PATIENT_LIST_LOADED', service, patientsOf(service)]));
});
