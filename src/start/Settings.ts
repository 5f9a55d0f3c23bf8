/** What a build sets in config.js and version.js, each a global. sample.config.js tells what they mean. */
export interface Settings {
  siteCodeUrl: string;
  appVersion: string;
  appleAppId: string;
  googleAppId: string;
  appleStoreUrl?: string;
  googleStoreUrl?: string;
  defaultSiteCode?: string;
  voiceServerUrl?: string;
  pushSenderId?: string;
  usageServiceUrl?: string;
  codeBundlePublicKey?: string;
  privacyStatementUrl?: string;
  messagingVendorUrl?: string;
  messagingVendorUrls?: Record<string, string>;
}

declare global {
  interface Window extends Partial<Settings> {}
}

/** Nothing when one that the app can't do without is missing. */
export function readSettings(): Settings | undefined {
  const { siteCodeUrl, appVersion, appleAppId, googleAppId } = window;
  if (siteCodeUrl === undefined || appVersion === undefined) return undefined;
  if (appleAppId === undefined || googleAppId === undefined) return undefined;
  return { siteCodeUrl, appVersion, appleAppId, googleAppId, defaultSiteCode: window.defaultSiteCode };
}
