/** Ends what the call before it started. */
export type Stop = () => void;

/** What a shell's operation fails with. */
export interface PhoneError {
  code: number;
  message: string;
}

export type Permission = 'READ_EXTERNAL_STORAGE' | 'WRITE_EXTERNAL_STORAGE' | 'CAMERA' | 'RECORD_AUDIO';

export interface Device {
  platform: 'Android' | 'iOS';
  model: string;
  /** Version of the system, such as "13" or "17.2". */
  version: string;
  uuid: string;
  isTablet: boolean;
}

export interface PhoneEvents {
  ready: undefined;
  pause: undefined;
  resume: undefined;
  backbutton: undefined;
  screenshot: undefined;
}

/** Secrets: asynchronous in the shell, read whole once at start (see SecretStore). */
export interface ProtectedStore {
  readAll(): Promise<Record<string, string>>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  clear(): Promise<void>;
}

export interface PictureOptions {
  source: 'camera' | 'library';
  width: number;
  height: number;
  edit: boolean;
  front: boolean;
  quality: number;
}

export interface Upload {
  /** Address of the file on the phone. */
  file: string;
  url: string;
  fileName: string;
  fields: Record<string, string>;
  headers?: Record<string, string>;
  onProgress?(percent: number): void;
}

/** Codes of UploadError: 1 file not found, 2 bad address, 3 connection, 4 aborted. */
export interface UploadError extends PhoneError {
  status: number | null;
  body: string;
}

export interface BiometricPrompt {
  description: string;
  backupTitle: string;
  cancelTitle: string;
  allowBackup: boolean;
}

export interface PushOptions {
  android: {
    requestDoNotDisturbAccess: boolean;
    senderID: string;
    sound: 'true';
    vibrate: 'true';
    badge: 'true';
    forceShow: 'true';
  };
  ios: { alert: 'true'; badge: 'true'; sound: 'true'; clearBadge: 'true' };
}

export interface PushNotification {
  additionalData: {
    coldstart?: boolean;
    isTapped?: boolean;
    daxelPayload?: unknown;
    notificationUUID?: string;
    notificationsGroupedContentList?: unknown;
  };
}

export interface PushHandlers {
  onRegistration(registration: { registrationId: string }): void;
  onNotification(notification: PushNotification): void;
  onError(error: PhoneError): void;
}

/** Only the handlers of the newest start get events. */
export interface PushHandle {
  setBadge(count: number): Promise<void>;
  /** Takes one delivered notification off the phone's screen. */
  remove(notificationId: string): Promise<void>;
  checkDoNotDisturbAccess(): Promise<boolean>;
  stop(): void;
}

/** The app's own folder: documents on iOS, private files on Android. Error code 1: no such file. */
export interface PhoneFiles {
  read(name: string): Promise<string>;
  write(name: string, text: string): Promise<void>;
  remove(name: string): Promise<void>;
}

/**
 * All that the app asks of the native shell. A shell supplies one such object as `window.DAXELShell`
 * before the app's scripts run; without it the app runs as in a desktop browser.
 * Operations that fail reject with a PhoneError.
 */
export interface Phone {
  readonly device: Device;
  /** "ready" is also reported to a listener that comes after it. */
  on<E extends keyof PhoneEvents>(event: E, listener: () => void): Stop;
  hideSplash(): void;
  exitApp(): void;
  copyText(text: string): Promise<void>;
  openInBrowser(url: string): void;
  preventScreenshots(prevent: boolean): void;
  readonly permissions: {
    has(permission: Permission): Promise<boolean>;
    /** True only when all of them are granted. */
    request(permissions: Permission[]): Promise<boolean>;
  };
  readonly secrets: ProtectedStore;
  /** The picture as JPEG in base64, upright. */
  takePicture(options: PictureOptions): Promise<string>;
  upload(upload: Upload, signal?: AbortSignal): Promise<{ status: number; body: string }>;
  /** Closing the scanner also raises a back event. */
  scanQRCode(prompt: string): Promise<{ text: string; format: string; cancelled: boolean }>;
  readonly biometrics: {
    isAvailable(): Promise<boolean>;
    /** Codes: -108 dismissed, -109 passcode dismissed (Android), -100 unknown, 3 time-out (Android). */
    prompt(options: BiometricPrompt, signal?: AbortSignal): Promise<void>;
  };
  hasScreenLock(): Promise<boolean>;
  startPush(options: PushOptions, handlers: PushHandlers): PushHandle;
  readonly files: PhoneFiles;
  /** Tracking consent, iOS 14.5 and later. */
  readonly tracking: {
    state(): Promise<{ limited: boolean; undetermined: boolean }>;
    request(): Promise<void>;
  };
}
