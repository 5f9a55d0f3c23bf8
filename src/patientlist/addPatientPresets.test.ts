import { expect, test } from 'vitest';
import type { NavFilter } from '../app/navFilter';
import { addPatientPresets } from './addPatientPresets';

const entry = (code: number) => ({ code, name: `Entry ${code}` });

test.each<[string, Partial<NavFilter>, object]>([
  [
    'one of each',
    { service: [entry(2)], team: [entry(3)], subteam: [entry(4)] },
    { service_cd: 2, team_id: 3, sub_team_id: 4 },
  ],
  ['a team without a sub-team', { team: [entry(3)] }, { team_id: 3, sub_team_id: 3 }],
  ['a team with two sub-teams', { team: [entry(3)], subteam: [entry(4), entry(5)] }, { team_id: 3 }],
  ['two teams', { team: [entry(3), entry(6)] }, {}],
])('%s', (_name, chosen, presets) => {
  const facility = [{ code: '101,102', name: 'North' }];
  expect(addPatientPresets({ facility, service: [], team: [], subteam: [], ...chosen })).toEqual({
    facility_name: 'North',
    ...presets,
  });
});
