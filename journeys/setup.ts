// Done once for a run: the app is packed, a browser started.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import type { TestProject } from 'vitest/node';
import { packDemo } from '../scripts/pack.mjs';
import { findBrowser, findWebKit } from '../scripts/prepare.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    app: string;
    browser: string;
    hasWebKit: boolean;
  }
}

export default async function setup(project: TestProject) {
  const folder = await mkdtemp(join(tmpdir(), 'daxel-mobile-'));
  const removeFolder = () => rm(folder, { recursive: true, force: true });
  await packDemo(folder).catch(async error => {
    await removeFolder();
    throw error;
  });
  const browser = await chromium.launchServer({ executablePath: findBrowser() });
  project.provide('app', folder);
  project.provide('browser', browser.wsEndpoint());
  project.provide('hasWebKit', findWebKit());
  project.onTestsRerun(() => packDemo(folder));
  return async () => {
    await browser.close();
    await removeFolder();
  };
}
