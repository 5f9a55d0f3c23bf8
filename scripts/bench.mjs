// `npm run bench`: how fast the app draws, as ratios measured in one run, so that any machine tells the same.
import { findBrowser, installPackages, root } from './prepare.mjs';

installPackages();
const { runnerImport } = await import('vite');
const { module } = await runnerImport(`${root}bench/run.ts`, { root, configFile: false, logLevel: 'warn' });
if (!(await module.runBench(findBrowser()))) process.exit(1);
