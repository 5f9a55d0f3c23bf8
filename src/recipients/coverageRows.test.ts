import { expect, test } from 'vitest';
import { readCoverage } from '../contacts/coverage';
import { careTeamRows, forPatient, serviceRows } from './coverageRows';
import { readServices } from './summary';

test('a role that only the user holds reaches nobody', () => {
  const holder = (assign_parent_entity_id: number) => ({
    assign_parent_entity_id,
    mobile_messaging_enabled_ind: 1,
  });
  const roles = [
    { role_name: 'Mine', assignments: [holder(1001)] },
    { role_name: 'Ours', assignments: [holder(1001), holder(2001)] },
    { role_name: 'Mine at night', default_provider_id: 1001, assign_mobile_messaging_enabled_ind: 1 },
    { role_name: 'Theirs at night', default_provider_id: 2001, assign_mobile_messaging_enabled_ind: 1 },
  ];
  const [service] = serviceRows(readServices([{ teams: [{ roles }] }]), 1001);
  const reached = service?.rows[0]?.rows.map(({ name, isReached, rows }) => [name, isReached, rows.length]);
  expect(reached).toEqual([
    ['Mine', false, 0],
    ['Ours', true, 1],
    ['Mine at night', false, 0],
    ['Theirs at night', true, 0],
  ]);

  const held = { assign_person_id: 1001, assign_mobile_messaging_enabled_ind: 1 };
  const { teams } = readCoverage({ teams: [{ roles: [held] }] });
  expect(careTeamRows(teams, 1001)[0]?.rows).toMatchObject([{ isReached: false, rows: [] }]);
});

test('a role that nobody with messaging holds for the patient is refused wherever it stands', () => {
  const holder = { assign_parent_entity_id: 2001, mobile_messaging_enabled_ind: 1 };
  const roles = [
    { team_role_reltn_id: 7, assignments: [holder] },
    { team_role_reltn_id: 8, assignments: [holder] },
  ];
  const services = serviceRows(readServices([{ teams: [{ roles }] }]), 1001);
  const role = { team_role_reltn_id: 7, assign_person_id: 2005, assign_mobile_messaging_enabled_ind: 0 };
  const careTeams = careTeamRows(readCoverage({ teams: [{ roles: [role] }] }).teams, 1001);
  const [service] = forPatient(services, careTeams[0]?.rows ?? []);
  expect(service?.rows[0]?.rows.map(({ isReached }) => isReached)).toEqual([false, true]);
});

test('a role that two share for the patient can be chosen when a message reaches one of them', () => {
  const holder = (team_role_reltn_id: number, assign_mobile_messaging_enabled_ind: number) => ({
    team_role_reltn_id,
    assign_person_id: 2001 + assign_mobile_messaging_enabled_ind,
    assign_mobile_messaging_enabled_ind,
  });
  const roles = [holder(7, 0), holder(7, 1), holder(8, 0)];
  const [team] = careTeamRows(readCoverage({ teams: [{ roles }] }).teams, 1001);
  expect(team?.rows.map(({ isReached }) => isReached)).toEqual([true, true, false]);
  expect(team?.rows.flatMap(({ rows }) => rows.map(({ isReached }) => isReached))).toEqual([
    false,
    true,
    false,
  ]);
});

test('who holds a role for a patient has a name, whichever of the two the hospital gives', () => {
  const roles = [
    { assign_person_id: 2001, assign_full_name: 'Ashgrove, Lena' },
    { assign_person_id: 2002, assign_name: "D'Orvelle, Marc" },
  ];
  const [team] = careTeamRows(readCoverage({ teams: [{ roles }] }).teams, 1001);
  const holders = team?.rows.flatMap(({ rows }) => rows.map(({ display_name }) => display_name));
  expect(holders).toEqual(['Ashgrove, Lena', "D'Orvelle, Marc"]);
});
