import { expect, test } from 'vitest';
import { readUserPrefs } from './UserPreferences';

test("a team's code that comes as a text is equal to that of its patients", () => {
  const { team_list } = readUserPrefs(
    JSON.parse('{ "team_list": [{ "code": "31", "name": "Medicine Blue" }] }'),
  );
  expect(team_list).toEqual([{ code: 31, name: 'Medicine Blue' }]);
});
