import { expect, test } from 'vitest';
import type { TeamInfoRecord } from '../records/records';
import { checkMembership } from './checkMembership';

test.each([
  ['is open to all', { team_prsnl_required: 0, user_is_member: 0 }, true],
  ['has the user as a member', { team_prsnl_required: 1, user_is_member: 1 }, true],
  ['keeps them to its members', { team_prsnl_required: 1, user_is_member: 0 }, false],
  ['says so in texts', { team_prsnl_required: '1', user_is_member: '0' }, false],
  ['is unknown', undefined, true],
])('the charts of a team that %s', (_kind, flags, mayOpen) => {
  const told: unknown[] = [];
  const app = { showNotification: (message: unknown) => void told.push(message) };
  const team = flags && ({ service_name: 'Surgery', team_name: 'Trauma', ...flags } as TeamInfoRecord);
  expect(checkMembership(app, team)).toBe(mayOpen);
  expect(told).toEqual(mayOpen ? [] : ['You are not a member of the team: Surgery - Trauma']);
});
