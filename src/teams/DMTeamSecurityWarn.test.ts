import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../testing/signedInApp';
import { DMTeamSecurityWarn } from './DMTeamSecurityWarn';

test('a team without a name that could not be joined does not pass for joined', async () => {
  const { app, hospital } = await signedInApp();
  Object.assign(app.userPrefs, { team_list: [{ code: 31 }, { code: 32 }] });
  await hospital.fail('/team/prsnl/add', { status: 503 });
  await new DMTeamSecurityWarn(app, { team_info: [], is_patient_list: true })._joinToTeams();
  await expect.element(page.getByText('You may not be a member yet of every team.')).toBeVisible();
});
