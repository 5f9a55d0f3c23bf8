// `npm test`: format, lint, types, then every test. `npm test -- src/ui` runs the checks and the tests below src/ui.
import { spawnSync } from 'node:child_process';
import { findBrowser, installPackages, root } from './prepare.mjs';

installPackages();
const CHROMIUM = findBrowser();
const steps = [
  ['biome', 'check', '--error-on-warnings'],
  ['tsc'],
  ['vitest', 'run', ...process.argv.slice(2)],
];
for (const [tool, ...args] of steps) {
  console.log(`\n> ${tool} ${args.join(' ')}`);
  const { status } = spawnSync(`${root}node_modules/.bin/${tool}`, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, CHROMIUM },
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}
