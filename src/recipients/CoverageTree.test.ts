import { expect, test, vi } from 'vitest';
import { signedInApp } from '../testing/signedInApp';
import { CoverageTree } from './CoverageTree';
import { serviceRows } from './coverageRows';

test('a service is found by its name as phones write it', async () => {
  const { app } = await signedInApp();
  const tree = new CoverageTree(app, { selections: [], select: vi.fn(), deselect: vi.fn() });
  const services = ["Women's Health", 'Medicine'].map((name, code) => ({ code, name, teams: [] }));
  tree.show(serviceRows(services, null));
  tree.search('women’s');
  const found = [...tree.element.children].filter(it => !it.hasAttribute('hidden'));
  expect(found.map(it => it.textContent?.trim())).toEqual(["Women's Health"]);
});
