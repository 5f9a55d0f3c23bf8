import { expect, test } from 'vitest';
import { choiceTime, chooseView, type ListView, shiftAt } from './views';

const options = { auto_toggle_day_night: true, day_shift_start: '07:00 AM', night_shift_start: '07:00 PM' };
const at = (hour: number, minute = 0, second = 0, day = 15) => new Date(2026, 5, day, hour, minute, second);

test.each([
  [at(7, 0, 0), {}, 'Night'],
  [at(7, 0, 1), {}, 'Day'],
  [at(18, 59, 59), {}, 'Day'],
  [at(19, 0, 0), {}, 'Night'],
  [at(12), { day_shift_start: '12:00 PM', night_shift_start: '12:00 AM' }, 'Night'],
  [at(0, 30), { day_shift_start: '12:00 AM' }, 'Day'],
  [at(12), { night_shift_start: '' }, 'Night'],
])('%s with %j is %s', (now, starts, shift) => {
  expect(shiftAt(now, { ...options, ...starts }, now)).toBe(shift);
});

test.each<[string, ListView | null, chosenAt: Date | null, now: Date, view: ListView, forgetTime: boolean]>([
  ['a new phone', null, null, at(10), 'Day', false],
  ['Night chosen in this shift', 'Night', at(10), at(11), 'Night', true],
  ['the same, a sign-in later', 'Night', null, at(12), 'Day', false],
  ['Night chosen yesterday', 'Night', at(10, 0, 0, 14), at(10), 'Day', false],
  ['Day chosen this night', 'Day', at(21), at(21, 30), 'Day', true],
  ['the task list', 'Task List', null, at(22), 'Task List', false],
])('%s', (_name, last, chosenAt, now, view, forgetTime) => {
  expect(chooseView(last, chosenAt && choiceTime(chosenAt), options, now)).toMatchObject({
    view,
    forgetTime,
  });
});

test('without the automatic switch the last view stays', () => {
  const manual = { ...options, auto_toggle_day_night: false };
  expect(chooseView('Night', null, manual, at(10)).view).toBe('Night');
  expect(chooseView(null, null, manual, at(10)).view).toBe('Day');
});
