import { expect, test } from 'vitest';
import { readPatients, readProviders } from '../records/records';
import { addRolesSelectedPreviouslyToDisplay, filterProvidersByPatientRolesType } from './offeredProviders';

const providers = readProviders({ providers: [3, 1, 2, 4].map(id => ({ parent_entity_id: id })) });
const patient = (...attendings: number[]) => ({
  roles: [
    { role_type: 'PRIMARY_CONTACT', assign_parent_entity_id: 4 },
    ...attendings.map(id => ({ role_type: 'TEAM_ATTENDING', assign_parent_entity_id: id })),
  ],
});

test("offers each patient's first attending once, and in front those chosen before", () => {
  const patients = readPatients({ patients: [patient(1, 2), patient(3), patient(1), patient(99), {}] });
  const offered = filterProvidersByPatientRolesType(patients, providers, 'TEAM_ATTENDING');
  const ids = (list: typeof offered) => list.map(provider => provider.parent_entity_id);
  expect(ids(offered)).toEqual([3, 1]);
  const chosen = providers.filter(({ parent_entity_id: id }) => id === 1 || id === 2);
  expect(ids(addRolesSelectedPreviouslyToDisplay(offered, chosen))).toEqual([2, 3, 1]);
});
