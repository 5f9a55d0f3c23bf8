import { expect, test, vi } from 'vitest';

test('a picture of one area takes the name of none in another', async () => {
  const warn = vi.spyOn(console, 'warn');
  const classes = import.meta.glob(['./**/[A-Z]*.ts', '!./**/*.test.ts']);
  await Promise.all(Object.values(classes).map(load => load()));
  expect(warn.mock.calls).toEqual([]);
});
