import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import project from './package.json' with { type: 'json' };
import { findBrowser } from './scripts/prepare.mjs';

process.env.TZ = 'America/New_York'; // a clock that changes twice a year, on every machine

const isScript = (name: string) => !/fontawesome|@noble|otpauth/.test(name);

export default defineConfig({
  test: {
    projects: [
      {
        // Found out during a run instead, they would make the browser load the tests anew.
        optimizeDeps: {
          include: [
            ...Object.keys(project.dependencies).filter(isScript),
            '@noble/hashes/hmac.js',
            '@noble/hashes/legacy.js',
            '@noble/hashes/utils.js',
            'otpauth/bare',
            'axe-core',
          ],
        },
        server: { hmr: { overlay: false } },
        test: {
          name: 'pieces',
          testTimeout: 30_000,
          expect: { poll: { timeout: 5000 } }, // a busy machine takes its time
          globalSetup: 'demo/hospital/testServer.ts',
          include: ['src/**/*.test.ts'],
          setupFiles: 'src/testing/setup.ts',
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 390, height: 844 },
            provider: playwright({ launchOptions: { executablePath: findBrowser() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          globalSetup: 'journeys/setup.ts',
          include: ['journeys/**/*.test.ts'],
          environment: 'node',
          testTimeout: 60_000,
          expect: { poll: { timeout: 5000 } }, // a search begins only after a second without typing
        },
      },
      {
        test: {
          name: 'hospital',
          include: ['demo/hospital/**/*.test.ts'],
          environment: 'node',
        },
      },
    ],
  },
});
