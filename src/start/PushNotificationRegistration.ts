import { type PushHandle, phone, phoneError } from '../phone';

/** Registers the phone with its push service. Notifications that arrive are not shown yet. */
export class PushNotificationRegistration {
  pushPlugin: PushHandle | null = null;

  /** `onPushPluginReady` runs once the application object knows this phone's registration. */
  initializePushNotificationListener(
    isRequiredDNDaccess = false,
    onPushPluginReady?: () => void,
  ): PushHandle | null {
    const shell = phone();
    if (!shell) return null;
    const { platform, version, uuid } = shell.device;
    if (platform === 'iOS') document.body.classList.add('ios-device');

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
        onNotification() {},
        onError: error => console.error('Push notifications are not available:', phoneError(error)),
      },
    );
    return this.pushPlugin;
  }

  openAndroidDoNotDisturbPhoneSettings(): void {
    this.pushPlugin?.checkDoNotDisturbAccess().catch(error => console.error(phoneError(error)));
  }

  removeNotificationFromOStray(notificationId: number | string): void {
    this.pushPlugin?.remove(String(notificationId)).catch(error => console.error(phoneError(error)));
  }
}
