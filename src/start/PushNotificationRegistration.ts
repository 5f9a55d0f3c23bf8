import { type Phone, type PushHandle, phone, phoneError } from '../phone';
import { NotificationDispatch } from './NotificationDispatch';
import { tryShell } from './tryShell';

/** Ties this phone to its push service: one when the phone is ready, another after each sign-in. */
export class PushNotificationRegistration {
  pushPlugin: PushHandle | null = null;
  /** Until the server knows who has signed in, it may send what is for whoever used the phone before. */
  isForOthers = false;
  private readonly _dispatch = new NotificationDispatch(this);

  /** `onPushPluginReady` runs once the application object knows this phone's registration. */
  initializePushNotificationListener(
    isRequiredDNDaccess = false,
    onPushPluginReady?: () => void,
  ): PushHandle | null {
    const shell = phone();
    if (!shell) return null;
    const { platform, version, uuid } = shell.device;
    if (platform === 'iOS') {
      document.body.classList.add('ios-device');
      this.requestAppTrackingPermission();
    }

    tryShell(() => {
      this.pushPlugin = shell.startPush(
        {
          android: {
            requestDoNotDisturbAccess: isRequiredDNDaccess,
            senderID: window.pushSenderId ?? '',
            sound: 'true',
            vibrate: 'true',
            badge: 'true',
            forceShow: 'true',
          },
          ios: { alert: 'true', badge: 'true', sound: 'true', clearBadge: 'true' },
        },
        {
          onRegistration({ registrationId }) {
            const { daxelMobile } = window;
            if (!daxelMobile) return;
            daxelMobile.deviceType = platform;
            daxelMobile.deviceVersion = version;
            daxelMobile.deviceUUID = uuid;
            daxelMobile.registrationId = registrationId;
            onPushPluginReady?.();
          },
          onNotification: notification => this._dispatch.receive(notification),
          onError: logError,
        },
      );
    });
    return this.pushPlugin;
  }

  openAndroidDoNotDisturbPhoneSettings(): void {
    this.pushPlugin?.checkDoNotDisturbAccess().catch(logError);
  }

  /** The number on the app's icon. */
  async setBadge(count: number): Promise<void> {
    try {
      await this.pushPlugin?.setBadge(count);
    } catch (error) {
      logError(error);
    }
  }

  removeNotificationFromOStray(notificationId: number | string): void {
    this.pushPlugin?.remove(String(notificationId)).catch(logError);
  }

  /** iOS asks its user once. */
  requestAppTrackingPermission(): void {
    const shell = phone();
    if (shell && asksForTracking(shell.device)) askForTracking(shell).catch(logError);
  }
}

function asksForTracking({ platform, version }: Phone['device']): boolean {
  const [major = 0, minor = 0] = version.split('.').map(Number);
  return platform === 'iOS' && (major > 14 || (major === 14 && minor >= 5));
}

async function askForTracking({ tracking }: Phone): Promise<void> {
  const { limited, undetermined } = await tracking.state();
  if (limited && undetermined) await tracking.request();
}

function logError(error: unknown): void {
  console.error('The push service reports:', phoneError(error).message);
}
