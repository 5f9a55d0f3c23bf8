import { expect, test, vi } from 'vitest';

test('a picture of one area takes the name of none in another', async () => {
  const warn = vi.spyOn(console, 'warn');
  const classes = import.meta.glob(['./**/[A-Z]*.ts', '!./**/*.test.ts']);
  await Promise.all(Object.values(classes).map(load => load()));
  expect(warn.mock.calls).toEqual([]);
});

test('what a template names is told to it by some class', () => {
  const files = Object.entries(
    import.meta.glob<string>(['./**/*.{ts,html}', '!./**/*.test.ts'], {
      query: '?raw',
      import: 'default',
      eager: true,
    }),
  );
  const told = new Set(files.flatMap(([path, code]) => (path.endsWith('.ts') ? code.match(/\w+/g) : [])));
  const untold = files
    .filter(([path]) => path.endsWith('.html'))
    .flatMap(([path, template]) =>
      [...template.matchAll(/{{{?[#^&]?\s*(\w[\w.]*)/g)]
        .filter(([, name = '']) => !name.split('.').every(word => told.has(word)))
        .map(([tag]) => `${path}: ${tag}`),
    );
  expect(untold).toEqual([]);
});
