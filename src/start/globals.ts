import type { DAXELMobile } from '../app/DAXELMobile';
import { phone } from '../phone';
import type { StartUp } from './StartUp';

declare global {
  interface Window {
    /** The application object, once the start-up has created it. */
    daxelMobile?: DAXELMobile;
    /** Whether the phone's shell has reported that it is ready. */
    deviceReady: boolean;
    isAppRunningOnMobileDevice: boolean;
    /** Whether the inbox opens as a viewer of the one notification that was tapped. */
    appWasOpenedByTappedNotification: boolean;
    dataPressedPushNotification?: object;
    app: StartUp;
  }
}

window.deviceReady = false;
window.isAppRunningOnMobileDevice = phone() !== undefined;
window.appWasOpenedByTappedNotification = false;

// What this build or site leaves out has its place all the same: without one, the browser would take an element in
// foreign markup for it, by its id.
const optional = [
  'DAXELShell',
  'DAXELMonitoring',
  'appleStoreUrl',
  'googleStoreUrl',
  'voiceServerUrl',
  'pushSenderId',
  'codeBundlePublicKey',
  'privacyStatementUrl',
  'messagingVendorUrl',
  'messagingVendorUrls',
  'dataPressedPushNotification',
] as const;
for (const name of optional) window[name] ??= undefined;
