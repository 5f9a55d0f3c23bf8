import type { Permission, PushNotification } from '../../src/phone';
import type { VideoFile } from './SimulatedVideos';

/** What a person can set on the phone. */
export interface PhoneSettings {
  version: string;
  isTablet: boolean;
  hasScreenLock: boolean;
  hasBiometrics: boolean;
  permissions: Permission[];
}

/** All that outlives a restart of the app. */
export interface Kept extends PhoneSettings {
  uuid: string;
  secrets: Record<string, string>;
  files: Record<string, string>;
  videos: VideoFile[];
  badge: number;
  /** Notifications on the phone's screen, oldest first. */
  tray: PushNotification[];
  /** The tapped notification that starts the app next. */
  launchedBy?: PushNotification;
  isTrackingDecided: boolean;
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** A database of the phone's own: what the app does to its storage doesn't reach it. */
export class PhoneMemory {
  readonly kept: Kept;
  private readonly _database: IDBDatabase;

  private constructor(database: IDBDatabase, kept: Kept) {
    this._database = database;
    this.kept = kept;
  }

  static async open(name: string, version: string): Promise<PhoneMemory> {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => request.result.createObjectStore('phone');
    const database = await answerOf(request);
    const stored: Partial<Kept> | undefined = await answerOf(
      database.transaction('phone').objectStore('phone').get('kept'),
    );
    return new PhoneMemory(database, {
      version,
      isTablet: false,
      hasScreenLock: true,
      hasBiometrics: true,
      permissions: [],
      uuid: crypto.randomUUID(),
      secrets: {},
      files: {},
      videos: [],
      badge: 0,
      tray: [],
      isTrackingDecided: true,
      ...stored,
    });
  }

  async save(): Promise<void> {
    const transaction = this._database.transaction('phone', 'readwrite');
    transaction.objectStore('phone').put(this.kept, 'kept');
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
  }
}
