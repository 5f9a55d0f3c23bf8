import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './scripts/prepare.mjs';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'pieces',
          globalSetup: 'demo/hospital/testServer.ts',
          include: ['src/**/*.test.ts', 'demo/phone/**/*.test.ts'],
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
          testTimeout: 30_000,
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
