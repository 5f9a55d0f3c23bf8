import { type Phone, type PhoneError, uploadFromBrowser } from '../../src/phone';
import type { SimulatedPhone } from './SimulatedPhone';

const noSuchFile: PhoneError = { code: 1, message: 'File not found' };

/** The simulated phone, as the app sees it. */
export function simulatedShell(phone: SimulatedPhone): Phone {
  return {
    get device() {
      return {
        platform: phone.platform,
        model: `Simulated ${phone.platform} phone`,
        version: phone.kept?.version ?? '',
        uuid: phone.kept?.uuid ?? '',
        isTablet: phone.kept?.isTablet ?? false,
      };
    },
    on: (event, listener) => phone.on(event, listener),
    hideSplash() {
      phone.isSplashShown = false;
    },
    exitApp() {
      phone.isAppRunning = false;
      phone.tell('The app has closed');
    },
    async copyText(text) {
      phone.copiedText = text;
      phone.tell('Copied to the clipboard');
    },
    openInBrowser(url) {
      phone.openedUrls.push(url);
      phone.tell(`Opened outside the app: ${url}`);
    },
    preventScreenshots(prevent) {
      phone.areScreenshotsPrevented = prevent;
    },
    permissions: {
      has: async permissions => permissions.every(permission => phone.kept?.permissions.includes(permission)),
      request: permissions => phone.requestPermissions(permissions),
    },
    microphone: phone.microphone,
    secrets: {
      readAll: async () => ({ ...phone.kept?.secrets }),
      set: (key, value) =>
        phone.keep(({ secrets }) => {
          secrets[key] = value;
        }),
      remove: key => phone.keep(({ secrets }) => delete secrets[key]),
      clear: () =>
        phone.keep(kept => {
          kept.secrets = {};
        }),
    },
    async takePicture(options) {
      const picture = await phone.camera.ask(options);
      if (typeof picture !== 'string') throw picture;
      return picture;
    },
    videos: phone.videos,
    upload: uploadFromBrowser,
    async scanQRCode(prompt) {
      const text = await phone.scan(prompt);
      return text === null
        ? { cancelled: true, text: '', format: '' }
        : { cancelled: false, text, format: 'QR_CODE' };
    },
    biometrics: {
      isAvailable: async () => phone.kept?.hasBiometrics ?? false,
      async prompt(options) {
        if (!phone.kept?.hasBiometrics) throw { code: -101, message: 'Biometrics are not available' };
        const answer = await phone.biometricPrompt.ask(options);
        if (answer !== 'recognised') throw answer;
      },
    },
    hasScreenLock: async () => phone.kept?.hasScreenLock ?? false,
    startPush(_options, handlers) {
      phone.startPush(handlers);
      return {
        setBadge: count =>
          phone.keep(kept => {
            kept.badge = count;
          }),
        remove: notificationId =>
          phone.keep(kept => {
            kept.tray = kept.tray.filter(({ additionalData }) => {
              const payload = additionalData?.daxelPayload as { notification_id?: unknown } | undefined;
              return String(payload?.notification_id) !== notificationId;
            });
          }),
        async checkDoNotDisturbAccess() {
          phone.tell("The phone's Do-Not-Disturb settings");
          return true;
        },
      };
    },
    files: {
      async read(name) {
        const text = phone.kept?.files[name];
        if (text === undefined) throw noSuchFile;
        return text;
      },
      write: (name, text) =>
        phone.keep(({ files }) => {
          files[name] = text;
        }),
      async remove(name) {
        if (phone.kept?.files[name] === undefined) throw noSuchFile;
        await phone.keep(({ files }) => delete files[name]);
      },
    },
    tracking: {
      state: async () => ({ limited: true, undetermined: !phone.kept?.isTrackingDecided }),
      async request() {
        await phone.trackingPrompt.ask(null);
        await phone.keep(kept => {
          kept.isTrackingDecided = true;
        });
      },
    },
  };
}
