import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fields, issueOptions } from '../../demo/hospital/fields';
import { notSaved } from '../chart/notSaved';
import { press } from '../testing/finger';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMHandoffAcuityComponent } from './DMHandoffAcuityComponent';
import { DMHandoffDischargePlan } from './DMHandoffDischargePlan';
import { DMHandoffIssuePlanList } from './DMHandoffIssuePlanList';
import { DMHandoffMedsList } from './DMHandoffMedsList';
import { DMHandoffProblemDiagnosis } from './DMHandoffProblemDiagnosis';

const answered = (reply: object) => ({ status: 200, body: { status: 'OK', data: { k7r_data_out: reply } } });

const remark = 'Recheck = "K" & <b>Mg</b> 👩‍⚕️\nby 6 pm';

test('in a dose the day comes first where the site wants that, and the dose stays as it is', async () => {
  const { app, hospital } = await signedInApp();
  app.config.const_date_format_us_ind = 0;
  const dose_string = '10-12-14 from 03/04/2027, then 10/05/02 until 03/06/27 08:00';
  const list = [{ class: 'SCH', name: 'Insulin', order_id: 1, dose_string }];
  await hospital.fail('/pt_data/med_list/get', answered({ list }));
  const meds = await show(new DMHandoffMedsList(app, samplePlace('Medications', { element_type_id: 420 })));
  expect(meds.jqDom.textContent).toContain('10-12-14 from 04/03/2027, then 10/05/02 until 06/03/27 08:00');
});

test('level and comment come back, and the patient list learns the level', async () => {
  const { app } = await signedInApp();
  app.config.const_acuity_element_type_id = 311;
  const told = vi.fn();
  app.mediator.add('test', { onChangeAcuityInd: told });
  const acuity = await show(new DMHandoffAcuityComponent(app, samplePlace('Acuity')));
  await userEvent.selectOptions(acuity.field('select'), 'Unstable');
  await userEvent.fill(acuity.field('textarea'), remark);
  await acuity.save();
  expect(told).toHaveBeenCalledWith(3, 5101, 31, '');

  const again = await show(new DMHandoffAcuityComponent(app, samplePlace('Acuity')));
  expect(again.field('select').selectedOptions[0]?.text).toBe('Unstable');
  expect(again.field('textarea').value).toBe(remark);
});

test('the white name of a level stands on its full colour, also when no acuity is set, or who reads it may not change it', async () => {
  const { app } = await signedInApp();
  app.config.const_acuity_element_type_id = 311;
  const acuity = await show(new DMHandoffAcuityComponent(app, samplePlace('Acuity')));
  const select = acuity.field('select');
  const groundOf = (element: Element) => getComputedStyle(element).backgroundColor;
  const grounds = [...select.options].map(({ value }) => {
    select.value = value;
    select.dispatchEvent(new Event('change'));
    return groundOf(select);
  });
  expect(new Set([...grounds, groundOf(acuity.jqDom)]).size).toBe(6);
  select.disabled = true;
  expect(getComputedStyle(select).opacity).toBe('1');
});

test.for([
  [
    'medications',
    (...args: ConstructorParameters<typeof DMHandoffMedsList>) => new DMHandoffMedsList(...args),
  ],
  [
    'problems',
    (...args: ConstructorParameters<typeof DMHandoffProblemDiagnosis>) =>
      new DMHandoffProblemDiagnosis(...args),
  ],
] as const)('a note on one of the %s is stored, and the others stay as they were', async ([, create]) => {
  const { app } = await signedInApp();
  const notesOf = (list: { jqDom: HTMLElement }) =>
    [...list.jqDom.querySelectorAll('textarea')].map(({ value }) => value);
  const list = await show(create(app, samplePlace('List', { element_type_id: 420 })));
  const before = notesOf(list);
  expect(before.length).toBeGreaterThan(0);
  await userEvent.click(list.field('[data-notes][aria-pressed=false]'));
  list.jqDom.querySelectorAll('textarea');
  await vi.waitFor(() => expect(notesOf(list)).toContain(''));
  const empty = [...list.jqDom.querySelectorAll('textarea')].find(({ value }) => !value);
  await userEvent.fill(empty ?? list.jqDom, remark);
  expect(list.data.unsaved_changes).toBe(true);
  await list.save();

  const again = await show(create(app, samplePlace('List', { element_type_id: 420 })));
  expect(notesOf(again).toSorted()).toEqual([...before, remark].toSorted());
});

interface Part {
  jqDom: HTMLElement;
  whenReady(): Promise<void>;
}

const note = (name: string, text: string) => async (list: Part) => {
  list.jqDom.querySelector<HTMLElement>(`[aria-expanded=false][aria-label="Notes on ${name}"]`)?.click();
  await list.whenReady();
  const area = list.jqDom.querySelector<HTMLElement>(`textarea[aria-label="Notes on ${name}"]`);
  await userEvent.fill(area ?? list.jqDom, text);
};

const fill = (selector: string, value: string) => async (list: Part) => {
  const control = list.jqDom.querySelector<HTMLElement>(selector) ?? list.jqDom;
  await (control.localName === 'select' ? userEvent.selectOptions : userEvent.fill)(control, value);
};

test.for([
  ['acuity', DMHandoffAcuityComponent, fill('select', 'Unstable'), fill('textarea', 'Falls')],
  ['medications', DMHandoffMedsList, note('Metoprolol succinate', 'Stop'), note('Acetaminophen', 'Max 3 g')],
  ['problems', DMHandoffProblemDiagnosis, note('Type 2 diabetes', 'A1c'), note('High blood pressure', '')],
  ['a plan', DMHandoffDischargePlan, fill('input[type=date]', '2031-10-05'), fill('select', 'PM')],
] as const)('what a colleague has changed meanwhile stays: %s', async ([, Part, theirs, own]) => {
  const { app } = await signedInApp();
  app.config.const_acuity_element_type_id = 311;
  // Told apart by their type ids, they don't hear of one another.
  const open = (element_type_id: number) => show(new Part(app, samplePlace('Part', { element_type_id })));
  const [mine, colleague] = [await open(1), await open(2)];
  await theirs(colleague);
  await colleague.save();
  await own(mine);
  await mine.save();
  await mine.whenReady();
  const valuesOf = ({ jqDom }: Part) =>
    [...jqDom.querySelectorAll<HTMLInputElement>('input, select, textarea')].flatMap(it => it.value || []);
  expect(valuesOf(mine)).toEqual(valuesOf(await open(3)));
  expect(valuesOf(mine)).not.toEqual(valuesOf(colleague));
});

test('who has written on a medication that has ended meanwhile reads so, and is not asked to save it again', async () => {
  const { app, hospital } = await signedInApp();
  const list = [{ class: 'SCH', name: 'Furosemide', order_id: 1 }];
  const lift = await hospital.fail('/pt_data/med_list/get', answered({ list }));
  const meds = await show(new DMHandoffMedsList(app, samplePlace('Medications', { element_type_id: 420 })));
  await note('Furosemide', '80 mg tonight')(meds);
  await lift();
  await hospital.fail('/pt_data/med_list/get', answered({ list: [] }));
  const reason = await meds.save().catch(failure => failure);
  meds.flush();
  expect(meds.field('.k7r-dm-unseen').textContent).toContain('80 mg tonight');
  expect(meds.data.unsaved_changes).toBe(false); // the page offers neither "Save Changes" nor "Discard"
  expect(notSaved([reason]).toFragment().textContent).not.toContain('Save again');
});

test('a medication that has ended does not pass for one that is given, whatever the flag looks like', async () => {
  const { app, hospital } = await signedInApp();
  const list = [
    { class: 'SCH', name: 'Heparin', order_id: 1, discontinued_ind: true },
    { class: 'SCH', name: 'Warfarin', order_id: 2, discontinued_ind: false },
  ];
  await hospital.fail('/pt_data/med_list/get', answered({ list }));
  const meds = await show(new DMHandoffMedsList(app, samplePlace('Medications', { element_type_id: 420 })));
  const names = [...meds.jqDom.querySelectorAll('b')].map(name => name.textContent);
  expect(names).toEqual(["DC'ED: Heparin", 'Warfarin']);
});

test('blanks behind their kind hide no medication and no problem', async () => {
  const { app, hospital } = await signedInApp();
  const text = async (List: typeof DMHandoffMedsList | typeof DMHandoffProblemDiagnosis) =>
    (await show(new List(app, samplePlace('List', { element_type_id: 420 })))).jqDom.textContent;
  await hospital.fail('/pt_data/med_list/get', answered({ list: [{ class: 'IV ', name: 'Heparin' }] }));
  expect(await text(DMHandoffMedsList)).toContain('Heparin');
  const element = [{ class: 'PROBLEM ', list: [{ display: 'Asthma' }] }];
  await hospital.fail('/pt_data/prob_list/get', answered({ element }));
  expect(await text(DMHandoffProblemDiagnosis)).not.toContain('No active problems documented.');
});

test('a plan that stays open over midnight says that its day has passed, and stays locked', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app, hospital } = await signedInApp();
  const service = { service_cd: 21, service_name: 'Medicine', edit_ind: 1, my_service_ind: 1, status_ind: 0 };
  const reply = { disch_date_date: dayjs().format('MM/DD/YYYY'), service: [service] };
  await hospital.fail('/pt_data/disch_plan/get', answered(reply));
  const place = { ...samplePlace('Discharge Plan'), is_read_only: true };
  const plan = await show(new DMHandoffDischargePlan(app, place));
  const state = () => plan.field('[role=img]').ariaLabel;
  expect(state()).toBe('On time');
  vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
  vi.advanceTimersByTime(60_000);
  await plan.whenReady();
  expect(state()).toBe('The day has passed');
  expect(plan.field<'input'>('[type=radio]' as 'input').disabled).toBe(true);
});

test('a service without a status is not cleared, and not on time', async () => {
  const { app, hospital } = await signedInApp();
  const service = { service_cd: 21, service_name: 'Medicine', edit_ind: 1, my_service_ind: 1 };
  const today = dayjs().format('MM/DD/YYYY');
  const services = [service, { ...service, service_cd: 22, status_ind: 0 }];
  const reply = { disch_date_date: today, disch_date_edit_ind: null, service: services };
  await hospital.fail('/pt_data/disch_plan/get', answered(reply));
  const plan = await show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan')));
  const checked = [...plan.jqDom.querySelectorAll<HTMLInputElement>(':checked[type=radio]')];
  expect(checked.map(({ value }) => value)).toEqual(['0', '0']);
  const dots = [...plan.jqDom.querySelectorAll('[data-colour]')];
  expect(dots.map(({ ariaLabel }) => ariaLabel)).toEqual(['No status for now', 'On time']);
  expect(plan.field('select').disabled).toBe(false);
});

test('of several lists of one kind the last names them all', async () => {
  const { app, hospital } = await signedInApp();
  const problem = { display: 'Asthma', parent_entity_id: 1, parent_entity_name: 'PROBLEM' };
  const list = (element_type_id: number, entries: object[]) => ({
    class: 'PROBLEM',
    element_type_id,
    list: entries,
  });
  const lists = { element: [list(1, [problem]), list(2, [])] };
  await hospital.fail('/pt_data/prob_list/get', answered(lists));
  const problems = await show(new DMHandoffProblemDiagnosis(app, samplePlace('Problems')));
  await note('Asthma', 'Since childhood')(problems);
  await problems.save();
  const [sent] = await hospital.received('/pt_data/prob_list/update');
  expect(sent).toMatchObject({ elements: [{ element_type_id: 2, list: [{ notes: 'Since childhood' }] }] });
});

test('every medication stays in sight, also parts of one order and what comes without an order', async () => {
  const { app, hospital } = await signedInApp();
  const meds = [
    { name: 'Potassium chloride', order_id: 5 },
    { name: 'Saline', order_id: 5 },
    { name: 'Aspirin', notes: 'From home' },
    { name: 'Ibuprofen' },
  ];
  const reply = { list: meds.map(med => ({ class: 'IV', ...med })) };
  await hospital.fail('/pt_data/med_list/get', answered(reply));
  const list = await show(new DMHandoffMedsList(app, samplePlace('Medications')));
  await userEvent.click(list.field('[aria-label="Print Saline"]'));
  list.discard();
  await list.whenReady();
  const shown = [...list.jqDom.querySelectorAll('article')].map(row => [
    row.querySelector('b')?.textContent,
    row.querySelector('textarea')?.value,
  ]);
  expect(shown).toEqual(meds.map(({ name, notes }) => [name, notes]));
});

test('parts of one order share their note: what is written at one stands at the other, and is not written over', async () => {
  const { app, hospital } = await signedInApp();
  const part = { class: 'IV', order_id: 5, notes: 'Check K' };
  const list = [
    { ...part, name: 'Saline' },
    { ...part, name: 'Potassium chloride' },
  ];
  await hospital.fail('/pt_data/med_list/get', answered({ list }));
  const meds = await show(new DMHandoffMedsList(app, samplePlace('Medications')));
  const first = meds.field('textarea');
  await userEvent.fill(first, 'Hold if K > 5');
  await meds.whenReady();
  const notes = [...meds.jqDom.querySelectorAll('textarea')];
  expect(notes.map(({ value }) => value)).toEqual(['Hold if K > 5', 'Hold if K > 5']);
  expect(notes[0]).toBe(first); // it is still written in
});

test('a note that has been cleared is marked as none, and closes at the first tap', async () => {
  const { app } = await signedInApp();
  const list = await show(new DMHandoffMedsList(app, samplePlace('Medications')));
  await userEvent.click(list.field('[aria-label="Clear the notes on Furosemide"]'));
  const button = () => list.field('[aria-label="Notes on Furosemide"][data-notes]');
  expect(button().ariaPressed).toBe('false');
  await userEvent.click(button());
  await list.whenReady();
  expect(button().ariaExpanded).toBe('false');
});

test('what is a diagnosis and a problem keeps its note as each', async () => {
  const { app, hospital } = await signedInApp();
  const list = (type: string, notes: string) => ({
    class: type,
    list: [{ originating_display: 'Asthma', notes, parent_entity_id: 1, parent_entity_name: 'CONDITION' }],
  });
  const lists = { element: [list('DIAGNOSIS', 'Now on oxygen'), list('PROBLEM', 'Since childhood')] };
  await hospital.fail('/pt_data/prob_list/get', answered(lists));
  const problems = await show(new DMHandoffProblemDiagnosis(app, samplePlace('Problems')));
  const notes = [...problems.jqDom.querySelectorAll('textarea')].map(({ value }) => value);
  expect(notes).toEqual(['Now on oxygen', 'Since childhood']);
  expect(problems.jqDom.textContent).not.toContain('()');
});

test('a plan sends its date, its time and the status that has changed, and the patient list is loaded again', async () => {
  const { app, hospital } = await signedInApp();
  const reload = vi.fn();
  app.mediator.add('test', { onRequestToReloadPatients: reload });
  const plan = await show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan')));
  await userEvent.fill(plan.field('input[type=date]'), '2031-10-05');
  await userEvent.selectOptions(plan.field('select'), 'PM');
  await userEvent.click(plan.field('input[value="3"]'));
  expect(plan.jqDom.textContent).toContain('10/05/2031');
  await plan.save();
  const [sent] = await hospital.received('/pt_data/disch_plan/update');
  expect(sent).toMatchObject({
    disch_date_date: '10/05/2031',
    disch_date_time: '14:00',
    service: [{ service_cd: 21, value: '3' }],
  });
  expect(reload).toHaveBeenCalledOnce();

  await userEvent.click(plan.field('.k7r-dm-discharge-date button'));
  expect(plan.field('input').value).toBe('');
  plan.discard();
  plan.flush();
  expect(plan.field('input').value).toBe('2031-10-05');
});

test('a day that has just been saved can be changed, also where the server writes it in another way', async () => {
  const { app, hospital } = await signedInApp();
  const plan = await show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan')));
  await userEvent.fill(plan.field('input[type=date]'), '2031-10-05');
  await plan.save();
  const reply = { ...plan._data.data_element, disch_date_date: '10\\/05\\/31' };
  await hospital.fail('/pt_data/disch_plan/get', answered(reply));
  await userEvent.fill(plan.field('input[type=date]'), '2031-10-07');
  await plan.save();
  const sent = await hospital.received('/pt_data/disch_plan/update');
  expect(sent.map(({ disch_date_date }) => disch_date_date)).toEqual(['10/05/2031', '10/07/2031']);
});

const issues = () => samplePlace('Issues', fields.issues, issueOptions);

async function addIssue(list: Awaited<ReturnType<typeof show<DMHandoffIssuePlanList>>>, text: string) {
  await userEvent.fill(list.field('.k7r-dm-issue-new > textarea'), text);
  await userEvent.click(list.field('.k7r-dm-add'));
  list.flush();
}

const issuesOf = (list: { jqDom: HTMLElement }) =>
  [...list.jqDom.querySelectorAll('.k7r-dm-issue:not([hidden])')].map(row =>
    [...row.querySelectorAll('textarea')]
      .map(({ value }) => value)
      .filter(Boolean)
      .join(': '),
  );

test('issues keep their texts together while they are added, moved and deleted', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(new DMHandoffIssuePlanList(app, issues()));
  for (const text of ['Pain', 'Sepsis', 'Falls']) await addIssue(list, text);
  list.field('[aria-label="Move Pain"]').focus();
  await userEvent.keyboard('{ArrowDown}');
  await list.whenReady();
  await userEvent.fill(list.field('textarea[name=plan]'), remark);
  await list.save();
  await list.whenReady();
  expect(issuesOf(list)).toEqual([`Sepsis: ${remark}`, 'Pain', 'Falls']);

  const grip = list.field('[data-grip]');
  grip.focus();
  await userEvent.keyboard('{ArrowDown}');
  await list.whenReady();
  await userEvent.click(list.field('[aria-label="Delete Falls"]'));
  await addIssue(list, 'Nausea');
  expect(issuesOf(list)).toEqual(['Pain', `Sepsis: ${remark}`, 'Nausea']);
  const lift = await hospital.fail('/pt_data/input/update', { silent: true });
  const saving = list.save();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(2);
  await userEvent.fill(list.field('textarea[name=plan]'), 'Ask tomorrow');
  await lift();
  await saving;
  await list.whenReady();
  expect(issuesOf(list)).toEqual(['Pain: Ask tomorrow', `Sepsis: ${remark}`, 'Nausea']);
  expect(list.data.unsaved_changes).toBe(true);
  await list.save();

  const again = await show(new DMHandoffIssuePlanList(app, issues()));
  expect(issuesOf(again)).toEqual(['Pain: Ask tomorrow', `Sepsis: ${remark}`, 'Nausea']);
});

test('a new issue that is moved up stays there once it is stored', async () => {
  const { app } = await signedInApp();
  const list = await show(new DMHandoffIssuePlanList(app, issues()));
  await addIssue(list, 'Pain');
  await list.save();
  await addIssue(list, 'Sepsis');
  list.field('[aria-label="Move Sepsis"]').focus();
  await userEvent.keyboard('{ArrowUp}');
  await list.save();
  expect(issuesOf(await show(new DMHandoffIssuePlanList(app, issues())))).toEqual(['Sepsis', 'Pain']);
});

test('an issue is moved from the menu that a tap on its grip opens', async () => {
  const { app } = await signedInApp();
  const list = await show(new DMHandoffIssuePlanList(app, issues()));
  for (const text of ['Pain', 'Sepsis', 'Falls']) await addIssue(list, text);
  const choices = async (issue: string) => {
    await userEvent.click(list.field(`[aria-label="Move ${issue}"]`));
    return page.getByRole('dialog', { name: `Move ${issue}` }).getByRole('button');
  };
  await (await choices('Falls')).getByText('Up').click();
  await list.whenReady();
  expect(issuesOf(list)).toEqual(['Pain', 'Falls', 'Sepsis']);
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('Move Falls');
  const ways = (await choices('Pain')).elements().map(({ textContent }) => textContent?.trim());
  expect(ways).toEqual(['Down', 'Close']);
  await page.getByRole('button', { name: 'Down' }).click();
  await list.whenReady();
  expect(issuesOf(list)).toEqual(['Falls', 'Pain', 'Sepsis']);
});

test('a deletion belongs to its issue, wherever that stands by then', async () => {
  const { app } = await signedInApp();
  const { element_type_id } = fields.issues;
  // One element, under names that keep the lists from hearing of one another.
  const open = (zeros: string) =>
    show(
      new DMHandoffIssuePlanList(
        app,
        samplePlace(
          'Issues',
          { ...fields.issues, element_type_id: `${zeros}${element_type_id}` },
          issueOptions,
        ),
      ),
    );
  const mine = await open('');
  for (const text of ['Pain', 'Sepsis', 'Falls']) await addIssue(mine, text);
  await mine.save();
  const colleague = await open('0');
  await userEvent.click(colleague.field('[aria-label="Delete Pain"]'));
  await addIssue(colleague, 'Nausea');
  await colleague.save();

  await userEvent.click(mine.field('[aria-label="Delete Sepsis"]'));
  await userEvent.fill(mine.field('textarea[name=plan]'), 'Ask the son');
  await expect(mine.save()).rejects.toThrow('Issues');
  await mine.save();
  expect(issuesOf(await open('00'))).toEqual(['Falls', 'Nausea', 'Pain: Ask the son']);
});

test('an issue that is dragged stays in the list, and the others make room for it', async () => {
  const { app } = await signedInApp();
  const list = await show(new DMHandoffIssuePlanList(app, issues()));
  for (const text of ['Pain', 'Sepsis', 'Falls']) await addIssue(list, text);
  const [pain, sepsis, falls] = [...list.jqDom.querySelectorAll<HTMLElement>('.k7r-dm-issue')];
  if (!pain || !sepsis || !falls) throw new Error('Three issues');
  const finger = await press(list.field('[aria-label="Move Pain"]'));
  await finger.move(0, sepsis.offsetTop - pain.offsetTop + 8);
  const topOf = (row: HTMLElement) => row.getBoundingClientRect().top;
  expect(topOf(sepsis)).toBeLessThan(topOf(pain));
  await finger.move(0, falls.offsetTop + falls.offsetHeight - pain.offsetTop);
  expect(topOf(pain)).toBeCloseTo(topOf(falls) + falls.offsetHeight, -1);
  await finger.lift();
  await list.whenReady();
  expect(issuesOf(list)).toEqual(['Sepsis', 'Falls', 'Pain']);
  expect(pain.style.translate + sepsis.style.translate).toBe('');
});

test('who may only read the issues does not move them', async () => {
  const { app } = await signedInApp();
  const list = await show(new DMHandoffIssuePlanList(app, issues()));
  for (const text of ['Pain', 'Sepsis']) await addIssue(list, text);
  await list.save();
  const locked = await show(new DMHandoffIssuePlanList(app, { ...issues(), is_read_only: true }));
  const finger = await press(locked.field('[aria-label="Move Pain"]'));
  await finger.move(0, 300);
  await finger.lift();
  await locked.whenReady();
  expect(issuesOf(locked)).toEqual(['Pain', 'Sepsis']);
});

test('issues that lack one of their elements are not shown, and nothing is written over', async () => {
  const { app, hospital } = await signedInApp();
  const lacking = await show(
    new DMHandoffIssuePlanList(app, samplePlace('Issues', fields.issues, { issue_element_type_id: 411 })),
  );
  expect(lacking.data.api_error).toBe(true);
  await lacking.save();
  expect(await hospital.received('/pt_data/input/update')).toEqual([]);
});

test('a plan that lies over another one leaves the choices below marked', async () => {
  const { app } = await signedInApp();
  const open = () => show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan')));
  const [below, above] = [await open(), await open()];
  await userEvent.click(above.field('input[value="3"]'));
  expect(below.jqDom.querySelectorAll(':checked[type=radio]')).toHaveLength(1);
});

test('a status that a colleague has given meanwhile is written over only by who has read it', async () => {
  const { app, hospital } = await signedInApp();
  const open = (element_type_id: number) =>
    show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan', { element_type_id })));
  const [mine, colleague] = [await open(1), await open(2)];
  await userEvent.click(colleague.field('input[value="3"]'));
  await colleague.save();
  await userEvent.click(mine.field('input[value="0"]'));
  await expect(mine.save()).rejects.toThrow('Discharge Plan');
  await mine.whenReady();
  expect(mine.field('.k7r-dm-unseen').textContent).toContain('Medicine Barriers');
  expect(await hospital.received('/pt_data/disch_plan/update')).toHaveLength(1);
  await mine.save();
  const sent = await hospital.received('/pt_data/disch_plan/update');
  expect(sent.at(-1)?.service).toMatchObject([{ value: '0' }]);
});

test('a note on a medication that has been replaced meanwhile is not lost unread', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(new DMHandoffMedsList(app, samplePlace('Medications', { element_type_id: 420 })));
  await note('Metoprolol succinate', 'Hold below 60')(list);
  const { list: meds = [], ...others } = list._data.data_element ?? {};
  const left = meds.filter(({ name }) => !name.startsWith('Metoprolol'));
  await hospital.fail('/pt_data/med_list/get', answered({ ...others, list: left }));
  await expect(list.save()).rejects.toThrow('Medications');
  await list.whenReady();
  expect(list.field('.k7r-dm-unseen').textContent).toContain('Metoprolol succinate Hold below 60');
});
