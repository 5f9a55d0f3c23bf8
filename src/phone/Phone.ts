/** Ends what the call before it started. */
export type Stop = () => void;

/** What a shell's operation rejects with. The codes stand beside each operation. */
export interface PhoneError {
  code: number;
  message: string;
}

/** Android's names. */
export type Permission = 'READ_EXTERNAL_STORAGE' | 'WRITE_EXTERNAL_STORAGE' | 'CAMERA' | 'RECORD_AUDIO';

export interface Device {
  platform: 'Android' | 'iOS';
  model: string;
  /** Version of the system, such as "13" or "17.2". */
  version: string;
  uuid: string;
  isTablet: boolean;
}

export type PhoneEvent = 'ready' | 'pause' | 'resume' | 'backbutton' | 'screenshot';

/** The phone's keychain or keystore. The app reads it whole, once at start: see SecretStore. */
export interface ProtectedStore {
  readAll(): Promise<Record<string, string>>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  clear(): Promise<void>;
}

export interface PictureOptions {
  source: 'camera' | 'library';
  /** The picture is made to fit into these pixels. */
  width: number;
  height: number;
  /** The user may crop the picture before it is handed over. */
  edit?: boolean;
  front?: boolean;
  /** 0 to 100. */
  quality?: number;
}

export interface CaptureOptions {
  /** How many the user may record. */
  limit: number;
  /** Of each, in seconds at most. */
  duration: number;
  /** 0: small files. Android alone knows it. */
  quality: 0 | 1;
}

/** 1 the user has taken nothing, 2 the app may not use the camera, 3 camera or microphone failed. */
export interface CaptureError extends PhoneError {
  code: 1 | 2 | 3;
}

/** A video on the phone. */
export interface StoredVideo {
  /** An address that the web view can play, and that `upload` takes as its path. */
  fullPath: string;
  /** With its ending. */
  name: string;
  /** Such as "video/mp4". */
  type: string;
  /** In bytes. */
  size: number;
  /** In seconds; 0 when nobody knows. */
  duration: number;
}

/** What the phone's camera has recorded for this app. */
export interface PhoneVideos {
  /** Opens the camera. Rejects with a CaptureError. */
  capture(options: CaptureOptions): Promise<StoredVideo[]>;
  /** Moves a recording to where this app alone finds it: out of Android's gallery. */
  keep(video: StoredVideo): Promise<StoredVideo>;
  /** The files in the folder to which `keep` moves them. */
  list(): Promise<Pick<StoredVideo, 'name' | 'fullPath'>[]>;
  remove(fullPath: string): Promise<void>;
}

/** A multipart POST of one file. */
export interface Upload {
  url: string;
  /** Where the file lies on the phone. */
  path: string;
  /** Name of the file's part in the request. */
  fileKey: string;
  fileName: string;
  mimeType: string;
  /** Further fields of the form. */
  fields: Record<string, string>;
  headers?: Record<string, string>;
  /** Sent in chunks, instead of as one body of known length. */
  chunked?: boolean;
  onProgress?(percent: number): void;
}

export interface UploadReply {
  status: number;
  body: string;
}

/** 1 file not found, 2 invalid address, 3 connection or HTTP error, 4 aborted. */
export interface UploadError extends PhoneError {
  code: 1 | 2 | 3 | 4;
  /** What the server answered, if it did. */
  reply?: UploadReply;
}

interface QRScan {
  cancelled: boolean;
  text: string;
  /** "QR_CODE", or what else the scanner took it for. */
  format: string;
}

export interface BiometricPrompt {
  description: string;
  /** Offers the phone's own PIN, password or pattern, under this title. */
  backupTitle: string;
  allowBackup: boolean;
  cancelTitle: string;
}

interface PushOptions {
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

/** What the phone delivers. All of it comes from outside: `daxelPayload` is to be checked before use. */
export interface PushNotification {
  additionalData?: {
    /** The tap on this notification started the app. */
    coldstart?: boolean;
    isTapped?: boolean;
    daxelPayload?: unknown;
    notificationUUID?: string;
    /** Only on the summary that stands for several waiting notifications. */
    notificationsGroupedContentList?: unknown[];
  };
}

export interface PushHandlers {
  onRegistration(registration: { registrationId: string }): void;
  onNotification(notification: PushNotification): void;
  onError(error: PhoneError): void;
}

export interface PushHandle {
  /** The number on the app's icon. */
  setBadge(count: number): Promise<void>;
  /** Takes one delivered notification off the phone's screen. */
  remove(notificationId: string): Promise<void>;
  /** Android: leads the user to the phone's settings for it. */
  checkDoNotDisturbAccess(): Promise<boolean>;
}

interface CaptureSettings {
  /** Android's number for the source; 0: the phone's own choice. */
  audioSourceType: number;
  /** In Hz. */
  sampleRate: number;
  /** Samples in each event. */
  bufferSize: number;
  channels: number;
  format: 'PCM_16BIT';
}

/** There is one for the whole phone: its events reach every listener, whoever has started it. */
export interface Microphone {
  hasPermission(): Promise<boolean>;
  /** Asks the user. A refusal comes with the phone's message. */
  requestPermission(): Promise<{ granted: boolean; message: string }>;
  start(settings: CaptureSettings): Promise<void>;
  stop(): Promise<void>;
  isCapturing(): boolean;
  onCapture(listener: (samples: number[]) => void): Stop;
  onError(listener: (error: PhoneError) => void): Stop;
}

/** The app's own folder: documents on iOS, private files on Android. Error code 1: no such file. */
interface PhoneFiles {
  read(name: string): Promise<string>;
  /** Creates the file, or replaces all that it held. */
  write(name: string, text: string): Promise<void>;
  remove(name: string): Promise<void>;
}

/**
 * All that the app asks of the native shell. A shell supplies one such object as `window.DAXELShell`
 * before the app's scripts run; without it the app runs as in a desktop browser.
 * Operations that fail reject with a PhoneError. docs/phone-shell.md tells a shell's author the rest.
 */
export interface Phone {
  readonly device: Device;
  /** "ready" also reaches a listener that comes after it. */
  on(event: PhoneEvent, listener: () => void): Stop;
  hideSplash(): void;
  exitApp(): void;
  copyText(text: string): Promise<void>;
  /** Web addresses, and links to a store or another app. */
  openInBrowser(url: string): void;
  preventScreenshots(prevent: boolean): void;
  readonly permissions: {
    /** True only when all of them are held. */
    has(permissions: Permission[]): Promise<boolean>;
    /** Asks the user. True only when all of them are granted. */
    request(permissions: Permission[]): Promise<boolean>;
  };
  readonly secrets: ProtectedStore;
  /** The picture as JPEG in base64, upright. Rejects with a CaptureError, also when the user cancels. */
  takePicture(options: PictureOptions): Promise<string>;
  readonly videos: PhoneVideos;
  /** Rejects with an UploadError, also when the server answers with an HTTP error. */
  upload(upload: Upload, signal?: AbortSignal): Promise<UploadReply>;
  /** Closing the scanner also raises "backbutton" on Android. */
  scanQRCode(prompt: string): Promise<QRScan>;
  readonly biometrics: {
    isAvailable(): Promise<boolean>;
    /**
     * Resolves when the user was recognised. Codes: -108 dismissed, -109 the phone's own PIN screen
     * dismissed (Android); any other: failed.
     */
    prompt(options: BiometricPrompt): Promise<void>;
  };
  /** Absent in a shell that captures no sound. */
  readonly microphone?: Microphone;
  /** Whether a PIN, password or pattern locks the phone. */
  hasScreenLock(): Promise<boolean>;
  /** Each start raises a registration; only the handlers of the newest start get events. */
  startPush(options: PushOptions, handlers: PushHandlers): PushHandle;
  readonly files: PhoneFiles;
  /** Tracking consent, iOS 14.5 and later. */
  readonly tracking: {
    state(): Promise<{ limited: boolean; undetermined: boolean }>;
    request(): Promise<void>;
  };
}
