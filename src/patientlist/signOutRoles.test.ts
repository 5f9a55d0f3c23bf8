import { expect, test } from 'vitest';
import { samplePatient } from '../testing/samples';
import { signOutRoles } from './signOutRoles';

const holder = (...roles: [role_id: number, type?: number][]) =>
  samplePatient({
    roles: roles.map(([role_id, copy_role_from_sch_ind]) => ({
      role_id,
      role_type: 'PRIMARY_CONTACT',
      role_name: `Role ${role_id}`,
      assign_parent_entity_id: 2001,
      team_role_reltn_id: 1,
      copy_role_from_sch_ind,
    })),
  });

const told = (...rows: ReturnType<typeof holder>[]) =>
  signOutRoles(rows).map(role => [role.role_id, role.signoutType, role.patients.length]);

test("one patient's roles keep their order; each tells how it is signed out", () => {
  expect(told(holder([9, 0], [5, 1], [7, 2], [6]))).toEqual([
    [9, 'simple', 1],
    [5, 'shift', 1],
    [7, 'schedule', 1],
    [6, '', 1],
  ]);
});

test('the roles of several patients come once each, by id; different ways of signing out close a role', () => {
  expect(told(holder([9, 0], [5, 0]), holder([5, 1], [7, 0]), holder([9, 0]))).toEqual([
    [5, 'mixed', 2],
    [7, 'simple', 1],
    [9, 'simple', 2],
  ]);
});
