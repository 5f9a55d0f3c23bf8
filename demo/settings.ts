import type { Settings } from '../src/start';
import { codeBundlePublicKey } from './hospital/bundles';

/** The app's settings for the simulated hospitals. */
export function demoSettings(siteCodeUrl: string): Partial<Settings> {
  return {
    siteCodeUrl,
    appleAppId: '000000000',
    googleAppId: 'org.example.daxelmobile',
    usageServiceUrl: new URL('/usage-service', siteCodeUrl).href,
    voiceServerUrl: new URL('/voice', siteCodeUrl).href.replace('http', 'ws'),
    codeBundlePublicKey,
    privacyStatementUrl: 'https://www.example.org/privacy',
    messagingVendorUrl: 'https://messages.example.org/',
  };
}
