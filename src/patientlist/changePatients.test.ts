import { expect, test, vi } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter, writeNavFilter } from '../app/navFilter';
import { ask } from '../app/requests/ask';
import { readPatients } from '../records/records';
import { samplePatient } from '../testing/samples';
import { signedInApp } from '../testing/signedInApp';
import { removePatients, signOutPatients } from './changePatients';
import { signOutProvider } from './selection';

test('of many changes only a few are under way, so that none runs out of time while it waits', async () => {
  const app = new DAXELMobile('', '4.10.0', '', '');
  const answers: (() => void)[] = [];
  vi.spyOn(app, 'apiCall').mockImplementation((_async, _resource, _request, succeed) => {
    answers.push(() => Reflect.apply(succeed ?? vi.fn(), undefined, [{}]));
    return undefined;
  });
  const rows = Array.from({ length: 12 }, (_, index) => samplePatient({ person_id: index }));
  const removal = removePatients(app, rows);
  expect(answers).toHaveLength(5);
  answers[0]?.();
  await expect.poll(() => answers.length).toBe(6);
  for (let next = 1; next < rows.length; next++) {
    await expect.poll(() => answers.length).toBeGreaterThan(next);
    answers[next]?.();
  }
  expect(await removal).toEqual([]);
});

test('what the hospital has done without answering has not failed', async () => {
  const { app, hospital } = await signedInApp();
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  const [abernald, birchley] = readPatients(reply).filter(({ team_id }) => team_id === 31);
  const role = abernald?.roles[0];
  if (!abernald || !birchley || !role) throw new Error('The list has changed');

  await hospital.fail('/pt_list/pt/update_provider', { lost: true, when: { person_id: abernald.person_id } });
  await hospital.fail('/pt_list/pt/update_provider', { cut: true, when: { person_id: birchley.person_id } });
  const colleague = signOutProvider({ person_id: 2003, full_name: 'Fenwright, Ada' }, []);
  const outcome = await signOutPatients(app, [abernald, birchley], role, colleague);
  expect(outcome).toEqual({ done: [abernald], failed: [birchley], failedTeams: [] });

  await hospital.fail('/pt_list/pt/remove', { lost: true, when: { person_id: abernald.person_id } });
  await hospital.fail('/pt_list/pt/remove', { cut: true, when: { person_id: birchley.person_id } });
  expect(await removePatients(app, [abernald, birchley])).toEqual([birchley]);
});

test('who is not on the list of other teams, chosen meanwhile, has not been removed', async () => {
  const { app, hospital } = await signedInApp();
  const reply = await ask(app, '/pt_list/get', { apply_user_prefs_ind: 1, mobile_ind: 1 });
  const rows = readPatients(reply).filter(({ team_id }) => team_id === 31);
  const answer = await hospital.fail('/pt_list/pt/remove', { silent: true, cut: true });
  const removal = removePatients(app, rows.slice(0, 1));
  const team = [{ name: 'Heart Failure', code: 34 }];
  const nav_filter = writeNavFilter({ ...savedNavFilter(await ask(app, '/user/prefs/get', {})), team });
  await ask(app, '/user/nav_filter/update', { nav_filter }, { isWrite: true });
  app.userPrefs = await ask(app, '/user/prefs/get', {});
  await answer();
  expect(await removal).toEqual(rows.slice(0, 1));
});
