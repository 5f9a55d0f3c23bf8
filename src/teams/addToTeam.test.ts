import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import { addToTeam } from './addToTeam';
import { DMAddPatientToTeamDialog } from './DMAddPatientToTeamDialog';
import { nothingChosen } from './DMSelectTeamDropdown';

test('a patient whom the hospital has added without answering is not added twice', async () => {
  const { app, hospital } = await signedInApp();
  const choice = {
    selected_facility_name: 'General Hospital',
    selected_service_cd: 21,
    selected_service_name: 'Medicine',
    selected_team_id: 32,
    selected_team_name: 'Medicine B',
    selected_sub_team_id: 32,
    selected_sub_team_name: null,
  };
  const patient = { person_id: 5101, encntr_id: 6101, patient_name: 'ABERNALD, RUTH' };
  const add = (isPrimary = false) =>
    addToTeam(
      app,
      patient,
      choice,
      { isPrimary, isConsult: false },
      { component: 'Test', action: 'add patient' },
    );
  await hospital.fail('/add_pt/add', { lost: true });
  const cutOff = await hospital.fail('/pt_list/pt/check_exists', { cut: true });
  expect(await add()).toBe(false);
  await expect.element(page.getByText('ABERNALD, RUTH may not be on Medicine - Medicine B.')).toBeVisible();
  await cutOff();
  expect(await add()).toBe(true);
  expect(await hospital.received('/add_pt/add')).toHaveLength(1);
  // What has been answered otherwise since is sent.
  const cutAgain = await hospital.fail('/pt_list/pt/check_exists', { cut: true });
  expect(await add()).toBe(false);
  await cutAgain();
  expect(await add(true)).toBe(true);
  const sent = await hospital.received('/add_pt/add');
  expect(sent.map(it => it.primary_team_ind)).toEqual([0, 0, 1]);
});

test.each([
  ['0', false],
  ['1', true],
  ['YES', true],
])(
  'when no answer has come, a patient who is "%s" on a team has been added: %s',
  async (is_on_team, isAdded) => {
    const { app } = await signedInApp();
    answerBy(app, {
      '/add_pt/add': () => Promise.reject('timeout'),
      '/pt_list/pt/check_exists': () => ({ patient_list: [{ is_on_team }] }),
    });
    const patient = { person_id: 5101, encntr_id: 6101, patient_name: 'ABERNALD, RUTH' };
    const roles = { isPrimary: false, isConsult: false };
    const context = { component: 'Test', action: 'add patient' };
    expect(await addToTeam(app, patient, nothingChosen, roles, context)).toBe(isAdded);
  },
);

test('who has added a patient to a team reads so, as its charts may stay closed to them', async () => {
  const { app } = await signedInApp();
  const dialog = new DMAddPatientToTeamDialog(app, {
    person_id: 5119,
    encntr_id: 6119,
    patient_name: 'RAMACHANDEL, VIKRAM',
    patient_teams: [],
    provider_teams: { facility: [], service: [], team: [], subteam: [] },
    selected_facility_name: null,
  });
  app.openPage(dialog.render(), null, true);
  Object.assign(dialog.data, {
    selected_service_cd: 22,
    selected_service_name: 'Surgery',
    selected_team_id: 33,
    selected_team_name: 'Trauma',
    selected_sub_team_id: 33,
  });
  await dialog._addPatientToTeam();
  const note = page.getByText('RAMACHANDEL, VIKRAM has been added to Surgery - Trauma.');
  await expect.element(note).toBeVisible();
});
