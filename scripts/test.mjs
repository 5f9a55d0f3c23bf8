// `npm test`: format, lint, types, then every test. `npm test -- src/ui` runs the checks and the tests below src/ui.
import { findBrowser, installPackages, run } from './prepare.mjs';

installPackages();
const CHROMIUM = findBrowser();
const steps = [
  ['biome', 'check', '--error-on-warnings'],
  ['tsc'],
  ['vitest', 'run', ...process.argv.slice(2)],
];
for (const [tool = '', ...args] of steps) {
  console.log(`\n> ${tool} ${args.join(' ')}`);
  run(tool, args, { CHROMIUM });
}
