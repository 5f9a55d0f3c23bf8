import { expect, test } from 'vitest';
import { type Change, copyOf, observable, opaque, watch } from '.';

/** Every reported path with its value, in order. */
function follow(record: object): [string, unknown][] {
  const heard: [string, unknown][] = [];
  watch(record, changes => {
    for (const { path, value } of changes) heard.push([path, value]);
  });
  return heard;
}

const person = () => observable({ name: 'Ann', teams: ['A'], bed: { unit: 'ICU', number: 4 } });

test.each<[string, (record: ReturnType<typeof person>) => void, [string, unknown][]]>([
  ['a key', r => (r.name = 'Bo'), [['name', 'Bo']]],
  ['the same value again', r => (r.name = 'Ann'), []],
  ['a nested key', r => (r.bed.number = 5), [['bed.number', 5]]],
  ['a replaced record', r => (r.bed = { unit: 'ICU', number: 4 }), [['bed', { unit: 'ICU', number: 4 }]]],
  [
    'a key of a record that came later',
    r => {
      r.bed = { unit: 'W', number: 1 };
      r.bed.number = 2;
    },
    [
      ['bed', { unit: 'W', number: 2 }],
      ['bed.number', 2],
    ],
  ],
  ['push', r => r.teams.push('B', 'C'), [['teams.length', 3]]],
  ['an index past the end', r => (r.teams[1] = 'B'), [['teams.length', 2]]],
  ['an index within', r => (r.teams[0] = 'B'), [['teams.0', 'B']]],
  ['splice that keeps the length', r => r.teams.splice(0, 1, 'Z'), [['teams', ['Z']]]],
  ['splice that changes nothing', r => r.teams.splice(0, 0), []],
  ['a removed key', r => Reflect.deleteProperty(r, 'name'), [['name', undefined]]],
])('a watcher hears of %s', (_what, write, expected) => {
  const record = person();
  const heard = follow(record);
  write(record);
  expect(heard).toEqual(expected);
});

test('one record is one observable, and reports to every record it stands in', () => {
  const patient = observable({ name: 'Ann', selected: false });
  const list = observable({ rows: [{ name: 'Bo', selected: false }, patient] });
  const page = observable({ shown: { patient: list.rows[1] } });
  const [inList, inPage, alone] = [follow(list), follow(page), follow(patient)];

  expect(page.shown.patient).toBe(patient);
  expect(list.rows.indexOf(patient)).toBe(1);
  patient.selected = true;
  expect(inList).toEqual([['rows.1.selected', true]]);
  expect(inPage).toEqual([['shown.patient.selected', true]]);
  expect(alone).toEqual([['selected', true]]);

  // Moved in one, gone from the other.
  list.rows.shift();
  page.shown = { patient: undefined };
  patient.selected = false;
  expect(inList.at(-1)).toEqual(['rows.0.selected', false]);
  expect(inPage.at(-1)?.[0]).toBe('shown');
});

test('a record that was put into another one unnoticed reports to it all the same', () => {
  const raw: { rows: { name: string }[]; selected?: { name: string } } = { rows: [{ name: 'Ann' }] };
  const page = observable(raw);
  const heard = follow(page);
  raw.selected = page.rows[0];
  expect(page.selected).toBe(page.rows[0]);
  if (page.selected) page.selected.name = 'Bo';
  expect(heard.toSorted()).toEqual([
    ['rows.0.name', 'Bo'],
    ['selected.name', 'Bo'],
  ]);
});

test('a record that holds itself is followed once', () => {
  interface Node {
    name: string;
    parent?: Node;
    child?: Node;
  }
  const parent: Node = observable({ name: 'parent' });
  parent.child = { name: 'child', parent };
  const heard = follow(parent);
  parent.child.name = 'changed';
  parent.name = 'changed too';
  expect(heard).toEqual([
    ['child.name', 'changed'],
    ['name', 'changed too'],
  ]);
});

test('elements, dates, maps, instances and opaque records are kept as they are', () => {
  class Player {
    playing = false;
  }
  const kept = [document.createElement('p'), new Date(), new Map(), new Player(), opaque({ large: true })];
  const record = observable({ kept });
  const heard = follow(record);
  for (const [index, thing] of kept.entries()) expect(record.kept[index]).toBe(thing);
  const player = record.kept[3];
  if (player instanceof Player) player.playing = true;
  expect(heard).toEqual([]);
});

test('a copy shares nothing that is written to, also when it is of an opaque record', () => {
  const reply = opaque({ results: [{ value: '4.1' }], chart: opaque({ large: true }) });
  const copy = copyOf(reply);
  for (const result of copy.results) result.value = '4.2';
  expect(reply.results).toEqual([{ value: '4.1' }]);
  expect(copy.chart).toBe(reply.chart);
});

test('a watch ends with its stop function, with its signal, and within the change that ended it', () => {
  const record = person();
  const controller = new AbortController();
  const heard: string[] = [];
  const stopFirst = watch(record, () => {
    heard.push('first');
    controller.abort();
  });
  watch(record, () => heard.push('second'), { signal: controller.signal });
  record.name = 'Bo';
  stopFirst();
  record.name = 'Cy';
  expect(heard).toEqual(['first']);
});

test('a batch brings the changes of one turn together', async () => {
  const record = person();
  const calls: Change[][] = [];
  const stop = watch<object>(record, changes => calls.push(changes), { batch: true });
  record.name = 'Bo';
  record.bed.number = 7;
  expect(calls).toEqual([]);
  await Promise.resolve();
  expect(calls.map(changes => changes.map(({ path }) => path))).toEqual([['name', 'bed.number']]);

  record.name = 'Cy';
  stop();
  await Promise.resolve();
  expect(calls).toHaveLength(1);
});

test('a copy shares nothing that can be written', () => {
  const record = person();
  const copy = copyOf(record);
  const heard = follow(record);
  copy.bed.number = 9;
  copy.teams.push('B');
  expect(record).toEqual(person());
  expect(heard).toEqual([]);
});
