import { codeBundlePublicKey } from './hospital/bundles';
import type { Settings } from './PackedApp';

/** The app's settings for the simulated hospitals. */
export function demoSettings(siteCodeUrl: string): Settings {
  return {
    siteCodeUrl,
    appleAppId: '000000000',
    googleAppId: 'org.example.daxelmobile',
    usageServiceUrl: new URL('/usage-service', siteCodeUrl).href,
    codeBundlePublicKey,
    privacyStatementUrl: 'https://www.example.org/privacy',
  };
}
