import { expect, test } from 'vitest';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMSelectTeamDialog } from './DMSelectTeamDialog';

test('the parts of a team that has the patient twice can be told apart', async () => {
  const { app } = await signedInApp();
  const service = { facility_name: 'Main Campus', service_cd: 21, service_name: 'Medicine' };
  const team = (team_id: number, team_name: string, sub_team_id: number, sub_team_name: string) => ({
    ...service,
    team_id,
    team_name,
    sub_team_id,
    sub_team_name,
  });
  const teams_to_show = [
    team(31, 'Blue', 31, '-'),
    team(31, 'Blue', 310, 'Interns'),
    team(32, 'Gold', 320, 'Nights'),
  ];
  const dialog = await show(new DMSelectTeamDialog(app, { patient_name: 'ABERNALD, RUTH', teams_to_show }));
  const names = [...dialog.jqDom.querySelectorAll('[data-team]')].map(button => button.textContent);
  expect(names).toEqual(['Blue', 'Blue - Interns', 'Gold']);
});
