import { expect, test, vi } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import { savedNavFilter, writeNavFilter } from '../app/navFilter';
import { ask } from '../app/requests/ask';
import { readPatients } from '../records/records';
import { answerBy } from '../testing/answerBy';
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

test('who shares a role with a colleague leaves it alone, also when the answer is lost', async () => {
  const { app } = await signedInApp();
  const [me, colleague, receiver] = [1001, 2002, 2003];
  const heldBy = (assign_parent_entity_id: number) => ({
    role_id: 5,
    role_type: 'RESIDENT',
    role_name: 'Resident',
    assign_parent_entity_id,
    team_role_reltn_id: 1,
  });
  const row = samplePatient({ roles: [heldBy(me), heldBy(colleague)] });
  const asked = answerBy(app, {
    '/team/role/default_provider/update': () => ({}),
    '/pt_list/pt/update_provider': () => {
      throw new Error('error');
    },
    '/pt_list/get': () => ({ patients: [{ ...row, roles: [heldBy(receiver), heldBy(colleague)] }] }),
  });
  const provider = signOutProvider({ person_id: receiver, full_name: 'Fenwright, Ada' }, []);
  const outcome = await signOutPatients(app, [row], heldBy(me), provider);
  expect(outcome).toEqual({ done: [row], failed: [], failedTeams: [] });
  expect(asked).toContainEqual(['/pt_list/pt/update_provider', expect.objectContaining({ provider_id: me })]);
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
