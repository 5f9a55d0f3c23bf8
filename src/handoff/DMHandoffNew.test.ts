import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { type PatientRowRecord, readTeams } from '../records/records';
import { answerBy } from '../testing/answerBy';
import { samplePlace } from '../testing/samplePlace';
import { samplePatient } from '../testing/samples';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup } from '../ui';
import { DMHandoffNew } from './DMHandoffNew';
import '../screens';

test('a chart of somebody who is not on the list is named for them, and offers no other', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const patient = { patient_name: 'BIRCHLEY, TOMAS', pt_list: [], team_info: [] };
  const handoff = new DMHandoffNew(app, { ...chart, ...patient });
  app.openPage(handoff.render(), null, true);
  await expect.element(page.getByRole('heading', { name: 'Handoff: BIRCHLEY, TOMAS' })).toHaveFocus();
  await expect.element(page.getByRole('button', { name: 'Select a section' })).toBeVisible();
  expect(page.getByRole('button', { name: 'Select a patient' }).query()).toBeNull();
  handoff.destroy(); // or the next chart of this patient is this one
});

test('between namesakes, who are neighbours in the list, it says whose chart comes next', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const row = (person_id: number, patient_name: string, location: string) =>
    samplePatient({ ...chart, person_id, encntr_id: person_id + 1000, patient_name, location });
  const pt_list = [
    row(5101, 'BIRCHLEY, TOMAS', '4E 12-A'),
    row(5102, 'BIRCHLEY, TOMAS', '4E 14-B'),
    row(5103, 'CALDERWICK, JUNE', '4E 15-A'),
  ];
  const handoff = new DMHandoffNew(app, {
    ...chart,
    person_id: 5102,
    encntr_id: 6102,
    pt_list,
    team_info: [],
  });
  app.openPage(handoff.render(), null, true);
  await expect
    .element(page.getByRole('heading', { name: 'Handoff: BIRCHLEY, TOMAS (4E 14-B)' }))
    .toHaveFocus();
  await expect.element(page.getByText('BIRCHLEY, TOMAS (4E 12-A)')).toBeVisible();
  await expect.element(page.getByText('CALDERWICK, JUNE', { exact: true })).toBeVisible();
  handoff.destroy();
});

test("a patient's chart says whose team's it is where the list has the patient for several", async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const pt_list = [
    samplePatient({ ...chart, team_id: 31, team: 'Medicine Blue' }),
    samplePatient({ ...chart, team_id: 34, team: 'Heart Failure' }),
  ];
  const handoff = new DMHandoffNew(app, { ...chart, team_id: 31, pt_list, team_info: [] });
  app.openPage(handoff.render(), null, true);
  const bar = page.getByRole('navigation', { name: 'Patients and sections' });
  await expect.element(bar).toHaveTextContent('Medicine Blue');
  answerBy(app, { '/data_page/config/get': () => new Promise(() => {}) });
  await page.getByRole('button', { name: /^Next patient/ }).click();
  await expect.element(bar).toHaveTextContent('Heart Failure');
  await page.getByRole('button', { name: /^Previous patient/ }).click();
  await expect.element(bar).toHaveTextContent('Medicine Blue');

  const { style } = document.documentElement;
  style.fontSize = '200%';
  onTestFinished(() => {
    style.removeProperty('font-size');
  });
  const team = page.getByText('Medicine Blue', { exact: true }).element();
  const sizeOf = (element: Element) => Number.parseFloat(getComputedStyle(element).fontSize);
  expect(sizeOf(team)).toBeLessThan(sizeOf(team.parentElement ?? team));
  handoff.destroy();
});

test('a chart that was opened from an alert shows the code status and the next patient once the list opens it', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const open = (data: { pt_list: PatientRowRecord[]; hide_code_status_section?: boolean }) => {
    const handoff = new DMHandoffNew(app, { ...chart, ...data, team_info: [] });
    app.openPage(handoff.render(), null, true);
    return handoff;
  };
  const handoff = open({ pt_list: [], hide_code_status_section: true });
  await handoff.whenReady();
  app.openPage(markup`<div class="ui-page"><h1>Patients</h1></div>`.toElement());
  const next = { ...chart, person_id: 5103, encntr_id: 6103, patient_name: 'CALDERWICK, JUNE' };
  open({ pt_list: [samplePatient(chart), samplePatient(next)] });
  await expect.element(page.getByText('FULL CODE')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Next patient: CALDERWICK, JUNE' })).toBeVisible();
  handoff.destroy();
});

test('who joins the teams of the list still can not write for another team, whose chart is open', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  Object.assign(app.userPrefs, { team_read_only_sec: 1, team_list: [{ code: 32 }] });
  const { comp_def: _, ...chart } = samplePlace('');
  const handoff = new DMHandoffNew(app, { ...chart, pt_list: [], team_info: [] });
  app.openPage(handoff.render(), null, true);
  await handoff.whenReady();
  handoff.data.section_selected = 'component:Code Word';
  app.mediator.broadcast('UserJoinTeam');
  await expect.element(page.getByRole('textbox', { name: 'Code Word' })).toHaveAttribute('readonly');
  await expect.element(page.getByText('This content is read-only.')).toBeVisible();
  handoff.destroy();
});

test('a read-only chart that comes back can be written in once the list knows its user as a member', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  app.userPrefs.team_read_only_sec = 1;
  const { comp_def: _, ...chart } = samplePlace('');
  const open = (user_is_member: number) => {
    const team_info = readTeams({ team_list: [{ team_id: chart.team_id, user_is_member }] });
    const handoff = new DMHandoffNew(app, { ...chart, pt_list: [], team_info });
    app.openPage(handoff.render(), null, true);
    return handoff;
  };
  const handoff = open(0);
  await handoff.whenReady();
  handoff.data.section_selected = 'component:Code Word';
  const text = page.getByRole('textbox', { name: 'Code Word' });
  await expect.element(text).toHaveAttribute('readonly');
  app.openPage(markup`<div class="ui-page"><h1>Patients</h1></div>`.toElement());
  open(1);
  await expect.element(text).not.toHaveAttribute('readonly');
  expect(page.getByText('This content is read-only.').query()).toBeNull();
  handoff.destroy();
});

test('a chart that is open for no team says how it can be written in, and blames no other team', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app } = await signedInApp();
  Object.assign(app.userPrefs, { team_read_only_sec: 1 });
  const { comp_def: _, ...chart } = samplePlace('');
  const team_info = readTeams(await ask(app, '/team/info/get', { team_list: [{ team_id: 33 }] }));
  const handoff = new DMHandoffNew(app, { ...chart, team_id: 0, sub_team_id: 0, pt_list: [], team_info });
  app.openPage(handoff.render(), null, true);
  await page.getByRole('button', { name: 'Why?' }).click();
  const reason = 'You must open the chart for one of your teams before you can make edits';
  await expect.element(page.getByText(reason)).toBeVisible();
  handoff.destroy();
});

test('what says that some data is missing goes with the try that loads it, also above the quick view', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app, hospital } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  await hospital.fail('/pt_data/allergy_list/get', { status: 503, times: 1 });
  await hospital.fail('/pt_data/demographics/get', { status: 503, times: 1 });
  const handoff = new DMHandoffNew(app, { ...chart, pt_list: [], team_info: [] });
  app.openPage(handoff.render(), null, true);
  const line = page.getByRole('button', { name: 'Unable to load some patient data.' });
  await expect.element(page.getByText('Unable to load patient data.')).toBeVisible();
  await line.click();
  await expect.element(line).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: 'ABERNALD' })).toBeVisible();
  await expect.poll(() => hospital.received('/pt_data/allergy_list/get')).toHaveLength(2);
  handoff.destroy();
});

test('the next try for missing data is also for what tells by itself that it could not be loaded', async () => {
  localStorage.setItem('show_overlay', 'false');
  const { app, hospital } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const resources = ['/pt_data/disch_plan/get', '/team/coverage/get', '/subscriptions/read'] as const;
  const mends = await Promise.all(resources.map(resource => hospital.fail(resource, { status: 503 })));
  const handoff = new DMHandoffNew(app, { ...chart, pt_list: [], team_info: [] });
  app.openPage(handoff.render(), null, true);
  await handoff.whenReady();
  handoff.data.section_selected = 'Team';
  const failures = [
    /^Unable to load the care team/,
    /^There was an error loading the ad-hoc/,
    /^There was an error loading the template/,
  ];
  for (const failure of failures) await expect.element(page.getByText(failure)).toBeVisible();
  for (const mend of mends) await mend();
  await page.getByRole('button', { name: 'Unable to load some patient data.' }).click();
  for (const failure of failures) await expect.element(page.getByText(failure)).not.toBeInTheDocument();
  handoff.destroy();
});

async function openChart(data: Partial<ConstructorParameters<typeof DMHandoffNew>[1]>) {
  localStorage.setItem('show_overlay', 'false');
  const { app, hospital } = await signedInApp();
  const { comp_def: _, ...chart } = samplePlace('');
  const handoff = new DMHandoffNew(app, { ...chart, pt_list: [], team_info: [], ...data });
  app.openPage(handoff.render(), null, true);
  await handoff.whenReady();
  return { app, hospital, handoff };
}

test('who writes on without waiting for a save reads that this is still to be saved', async () => {
  const { app, hospital, handoff } = await openChart({});
  handoff.data.section_selected = 'component:Code Word';
  const text = page.getByRole('textbox', { name: 'Code Word' });
  await userEvent.fill(text, 'Blue');
  const answer = await hospital.fail('/pt_data/input/update', { silent: true, times: 1 });
  const saving = handoff._save();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(1);
  app.hideLoad();
  await userEvent.fill(text, 'Blueberry');
  await answer();
  await saving;
  await expect.element(page.getByText('Saved, but for what you have written since.')).toBeVisible();
  await handoff._save();
  await expect.element(page.getByText('All changes saved successfully.')).toBeVisible();
  handoff.destroy(); // or the next chart of this patient is this one
});

interface Shown {
  app: DAXELMobile;
  chart: DMHandoffNew;
}

test.each([
  ['has left the chart of somebody who is not on the list', ({ chart }: Shown) => chart.destroy()],
  ['has gone on to a notification', ({ app }: Shown) => app.openPage(document.createElement('main'))],
])('who %s reads whose changes are not saved', async (_where, go) => {
  const patient = { person_id: 5102, encntr_id: 6102, patient_name: 'CALDERWICK, JUNE' };
  const { app, hospital, handoff } = await openChart(patient);
  handoff.data.section_selected = 'component:Code Word';
  await userEvent.fill(page.getByRole('textbox', { name: 'Code Word' }), 'Blue');
  await hospital.fail('/pt_data/input/update', { status: 503 });
  const saving = handoff._save();
  go({ app, chart: handoff });
  await saving;
  await expect.element(page.getByRole('alert').getByText('CALDERWICK, JUNE')).toBeVisible();
  handoff.destroy();
});

test('changes that are saved at last are no longer told as not saved', async () => {
  const { app, hospital, handoff } = await openChart({ person_id: 5102, encntr_id: 6102 });
  handoff.data.section_selected = 'component:Code Word';
  await userEvent.fill(page.getByRole('textbox', { name: 'Code Word' }), 'Blue');
  await hospital.fail('/pt_data/input/update', { status: 503, times: 1 });
  const saving = handoff._save();
  app.openPage(document.createElement('main'), null, true); // a notification's
  await saving;
  const failure = page.getByText('Your changes may not have been saved.');
  await expect.element(failure).toBeVisible();
  app.goBack();
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await expect.element(page.getByText('All changes saved successfully.')).toBeVisible();
  closeToast(); // what waited beneath it would come back
  expect(failure.elements()).toEqual([]);
  handoff.destroy();
});

test("what could not be saved of one patient's chart is still told when the next one's has been saved", async () => {
  const chart = samplePlace('');
  const next = { ...chart, person_id: 5103, encntr_id: 6103 };
  const { app, hospital, handoff } = await openChart({
    pt_list: [samplePatient(chart), samplePatient(next)],
  });
  handoff.data.section_selected = 'component:Alerts';
  await page.getByRole('button', { name: 'Delete Potassium' }).click();
  const renewed = { subscribe_id: 101, parent_entity_desc: 'Potassium', updt_dt_tm: '05-05-2031 10:00:00' };
  const data = { k7r_data_out: { subscriptions: [renewed] } };
  await hospital.fail('/subscriptions/read', { status: 200, body: { status: 'OK', data }, times: 1 });
  const saving = handoff._save();
  app.openPage(document.createElement('main'), null, true); // a notification's
  await saving;
  const failure = page.getByText('Your own change could not be saved.');
  await expect.element(failure).toBeVisible();
  app.goBack();
  await page.getByRole('button', { name: /^Next patient/ }).click();
  await handoff.whenReady();
  handoff.data.section_selected = 'component:Code Word';
  await userEvent.fill(page.getByRole('textbox', { name: 'Code Word' }), 'Blue');
  await new Promise(resolve => setTimeout(resolve, 1500)); // until a save no longer counts as tapped too soon
  await page.getByRole('button', { name: 'Save Changes' }).click();
  await expect.element(page.getByText('All changes saved successfully.')).toBeVisible();
  closeToast();
  await expect.element(failure).toBeVisible();
  handoff.destroy();
});
