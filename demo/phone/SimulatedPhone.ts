import type {
  BiometricPrompt,
  CaptureError,
  Permission,
  PhoneError,
  PhoneEvent,
  PictureOptions,
  PushHandlers,
  PushNotification,
  Stop,
} from '../../src/phone';
import { type Kept, PhoneMemory, type PhoneSettings } from './PhoneMemory';
import type { PushPayload } from './pushPresets';
import { Question } from './Question';
import { SimulatedMicrophone } from './SimulatedMicrophone';
import { SimulatedVideos } from './SimulatedVideos';

declare global {
  interface Window {
    simulatedPhone?: SimulatedPhone;
  }
}

/** What a person with the phone in hand can do. The drawer offers it, and tests call it. */
export class SimulatedPhone {
  readonly platform: 'Android' | 'iOS';

  readonly biometricPrompt = new Question<BiometricPrompt, 'recognised' | PhoneError>();
  readonly permissionPrompt = new Question<Permission[], boolean>();
  readonly trackingPrompt = new Question<null, boolean>();
  /** Answered with a JPEG in base64. */
  readonly camera = new Question<PictureOptions, string | CaptureError>();
  readonly videos = new SimulatedVideos(this);
  readonly microphone = new SimulatedMicrophone(this);
  /** Answered with the text of a QR code, or with null to cancel. */
  readonly scanner = new Question<string, string | null>();

  // What the app has done to the phone since it started.
  readonly openedUrls: string[] = [];
  copiedText = '';
  isSplashShown = true;
  isAppRunning = true;
  isInBackground = false;
  areScreenshotsPrevented = false;

  private readonly _memory: Promise<PhoneMemory>;
  private _kept: Kept | undefined;
  private readonly _listeners = new Map<PhoneEvent, Set<() => void>>();
  private readonly _watchers = new Set<(news?: string) => void>();
  private _pushHandlers: PushHandlers | undefined;
  private _undelivered: PushNotification[] = [];

  constructor(platform: 'Android' | 'iOS') {
    this.platform = platform;
    this._memory = PhoneMemory.open(`simulated-phone-${platform}`, platform === 'iOS' ? '17.4' : '14');
    this._memory.then(({ kept }) => {
      this._kept = kept;
      this._raise('ready');
      this.tell();
    });
  }

  /** What outlives a restart; nothing until "ready". */
  get kept(): Readonly<Kept> | undefined {
    return this._kept;
  }

  /** By which the push service knows it. */
  get registrationId(): string {
    return `simulated-${this._kept?.uuid}`;
  }

  /** Resolves when the change is stored. */
  async keep(change: (kept: Kept) => void, news?: string): Promise<void> {
    const memory = await this._memory;
    change(memory.kept);
    this.tell(news);
    await memory.save();
  }

  set(settings: Partial<PhoneSettings>): Promise<void> {
    return this.keep(kept => Object.assign(kept, settings));
  }

  pause(): void {
    this.isInBackground = true;
    this._raise('pause');
    this.tell();
  }

  resume(): void {
    this.isInBackground = false;
    this._raise('resume');
    this.tell();
  }

  pressBack(): void {
    if (this.platform === 'Android') this._raise('backbutton');
  }

  /** Android refuses it where the app asks for that; only iOS tells the app. */
  takeScreenshot(): void {
    if (this.platform === 'iOS') this._raise('screenshot');
    else this.tell(this.areScreenshotsPrevented ? "Can't take screenshots here" : 'Screenshot saved');
  }

  /** A notification arrives, and stays on the phone's screen until it is tapped or removed. */
  async push(payload: PushPayload): Promise<PushNotification> {
    const notification = this._notification(payload);
    await this.keep(({ tray }) => tray.push(notification), `Notification: ${payload.notification_type}`);
    this._deliver(notification);
    return notification;
  }

  /** Taps a notification on the phone's screen; without one the newest. */
  async tapNotification(notification = this.kept?.tray.at(-1)): Promise<void> {
    if (!notification) throw new Error('There is no notification to tap');
    await this.keep(kept => {
      kept.tray = kept.tray.filter(other => uuidOf(other) !== uuidOf(notification));
    });
    this._deliver({ additionalData: { ...notification.additionalData, isTapped: true } });
  }

  /** Taps the summary that stands for all waiting notifications. */
  async tapSummary(): Promise<void> {
    const waiting = this.kept?.tray ?? [];
    await this.keep(kept => {
      kept.tray = [];
    });
    this._deliver({ additionalData: { isTapped: true, notificationsGroupedContentList: [...waiting] } });
  }

  /** Starts the closed app by a tap on a notification. */
  async launchFromNotification(payload: PushPayload): Promise<void> {
    const { additionalData } = this._notification(payload);
    await this.keep(kept => {
      kept.launchedBy = { additionalData: { ...additionalData, coldstart: true, isTapped: true } };
    });
    location.reload();
  }

  /** Called at every change, with a line on what the phone has just done, if anything. */
  watch(watcher: (news?: string) => void): Stop {
    this._watchers.add(watcher);
    return () => this._watchers.delete(watcher);
  }

  tell(news?: string): void {
    for (const watcher of this._watchers) watcher(news);
  }

  // The side of the app.

  on(event: PhoneEvent, listener: () => void): Stop {
    const listeners = this._listeners.get(event) ?? new Set();
    this._listeners.set(event, listeners.add(listener));
    if (event === 'ready' && this._kept) queueMicrotask(listener);
    return () => listeners.delete(listener);
  }

  startPush(handlers: PushHandlers): void {
    this._pushHandlers = handlers;
    this.keep(kept => {
      if (kept.launchedBy) this._undelivered.push(kept.launchedBy);
      delete kept.launchedBy;
      if (this.platform === 'iOS') kept.badge = 0;
    }).then(() => {
      if (this._pushHandlers !== handlers) return;
      handlers.onRegistration({ registrationId: this.registrationId });
      for (const notification of this._undelivered.splice(0)) handlers.onNotification(notification);
    });
  }

  /** Asks only for what has not been granted before. */
  async requestPermissions(permissions: Permission[]): Promise<boolean> {
    if (permissions.every(permission => this._kept?.permissions.includes(permission))) return true;
    const granted = await this.permissionPrompt.ask(permissions);
    if (granted) {
      await this.keep(kept => {
        kept.permissions = [...new Set([...kept.permissions, ...permissions])];
      });
    }
    return granted;
  }

  /** Closing the scanner also counts as a press on the back key. */
  async scan(prompt: string): Promise<string | null> {
    const text = await this.scanner.ask(prompt);
    setTimeout(() => this.pressBack());
    return text;
  }

  private _raise(event: PhoneEvent): void {
    for (const listener of this._listeners.get(event) ?? []) listener();
  }

  private _notification(daxelPayload: PushPayload): PushNotification {
    return {
      additionalData: {
        coldstart: false,
        isTapped: false,
        daxelPayload,
        notificationUUID: crypto.randomUUID(),
      },
    };
  }

  private _deliver(notification: PushNotification): void {
    if (this._pushHandlers) this._pushHandlers.onNotification(structuredClone(notification));
    else this._undelivered.push(notification);
  }
}

function uuidOf(notification: PushNotification): string | undefined {
  return notification.additionalData?.notificationUUID;
}
