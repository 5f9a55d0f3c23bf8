import { expect, test } from 'vitest';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMSelectTeamDialog } from './DMSelectTeamDialog';

const team = (team_id: number, team_name: string, sub_team_id = team_id, sub_team_name = '-') => ({
  facility_name: 'Main Campus',
  service_cd: 21,
  service_name: 'Medicine',
  team_id,
  team_name,
  sub_team_id,
  sub_team_name,
});

test('the parts of a team that has the patient twice can be told apart', async () => {
  const { app } = await signedInApp();
  const teams_to_show = [team(31, 'Blue'), team(31, 'Blue', 310, 'Interns'), team(32, 'Gold', 320, 'Nights')];
  const dialog = await show(new DMSelectTeamDialog(app, { patient_name: 'ABERNALD, RUTH', teams_to_show }));
  const names = [...dialog.jqDom.querySelectorAll('[data-team]')].map(button => button.textContent);
  expect(names).toEqual(['Blue', 'Blue - Interns', 'Gold']);
});

test('no word of a team is broken at a letter', async () => {
  const { app } = await signedInApp();
  const teams_to_show = [team(31, 'Gastroenterology A'), team(32, 'Hospitalist B'), team(33, 'Blue')];
  const dialog = new DMSelectTeamDialog(app, { patient_name: 'ABERNALD, RUTH', teams_to_show });
  app.openPage(dialog.render(), null, true);
  const word = document.createRange();
  for (const { firstChild: name } of dialog.jqDom.querySelectorAll('[data-team]')) {
    if (!name?.textContent) throw new Error('A team without a name');
    word.setStart(name, 0);
    word.setEnd(name, name.textContent.split(' ')[0]?.length ?? 0);
    expect(word.getClientRects(), name.textContent).toHaveLength(1);
  }
});

test('on a narrow phone the teams fill its width', async () => {
  const { app } = await signedInApp();
  const teams_to_show = [team(31, 'Gold'), team(32, 'Blue'), team(33, 'Red')];
  const dialog = new DMSelectTeamDialog(app, { patient_name: 'ABERNALD, RUTH', teams_to_show });
  app.openPage(dialog.render(), null, true);
  const [first] = dialog.jqDom.querySelectorAll<HTMLElement>('[data-team]');
  first?.parentElement?.setAttribute('style', 'width: 328px');
  expect(first?.offsetWidth).toBe(160);
});
