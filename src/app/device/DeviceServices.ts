import { camera, type Permission, phone, type UploadError } from '../../phone';
import { PushNotificationRegistration, withoutData } from '../../start';
import type { DAXELMobile } from '../DAXELMobile';
import { askServer } from '../requests/ask';
import { recordOf, textOf } from '../requests/reading';
import { serverAccess } from '../requests/serverAccess';
import type { DeviceRegistration, PatientKey } from '../session/sessionResources';
import { onReturn } from './foreground';
import { phoneStorage } from './phoneStorage';

export interface VideoFile {
  fileKey: string;
  fileName: string;
  mimeType: string;
  /** In seconds. */
  length: number;
  path: string;
}

/** A photo or video on the application server. */
export interface MediaAttachment {
  /** "PHOTO" or "VIDEO" */
  media_type: string;
  media_uuid: string;
}

/** The answer to an upload. Without an id nothing can be found again: that upload has failed. */
export function readAttachment(reply: unknown): MediaAttachment {
  const { media_type, media_uuid } = recordOf(reply);
  if (!textOf(media_uuid)) throw new Error('The answer names no medium.');
  return { media_type: textOf(media_type), media_uuid: textOf(media_uuid) };
}

/** The file-transfer service's codes. */
const uploadErrors: Partial<Record<number, string>> = {
  1: 'FILE NOT FOUND',
  2: 'INVALID REQUEST URL',
  3: 'CONNECTION ERROR',
  4: 'ABORT ERROR',
};

/** Milliseconds until the phone is registered again. */
const shortPause = 10_000;

/** Device registration, the access log and uploads. */
export class DeviceServices {
  /** Whose notifications the application server sends here; null while nobody can tell. */
  private _registered: string | null = null;

  constructor(private readonly _app: DAXELMobile) {}

  /** Tells the application server where to send this user's notifications. */
  registerDevice(): void {
    this._app.registerPushNotifications(() => void this._register());
    if (this._registered !== this._user) this._registered = null;
    const listener = this._app.pushNotificationPluginListener;
    if (listener) listener.isForOthers = this._registered === null;
  }

  /** Android asks once for access to Do Not Disturb, where the site sends messages. */
  registerPushNotifications(onPushPluginReady?: () => void): void {
    const asked = 'app_requested_dnd_access';
    const asksAccess = this._app.featureEnabled('MESSAGING') && !phoneStorage.getItem(asked);
    if (asksAccess) phoneStorage.setItem(asked, 'true');
    const registration = new PushNotificationRegistration();
    this._app.pushNotificationPluginListener = registration;
    registration.initializePushNotificationListener(asksAccess, onPushPluginReady);
  }

  private get _user(): string {
    return `${this._app.clientId} ${this._app.userId}`;
  }

  /**
   * Until it has worked, whoever used the phone last goes on being notified here. The pauses between the tries grow, as
   * all phones of the hospital may be trying.
   */
  private async _register(pause = shortPause): Promise<void> {
    const app = this._app;
    const { userId, registrationId, deviceType, deviceUUID, deviceVersion, appVersion } = app;
    if (!registrationId) {
      console.warn('Push notifications will not work without a registration id from Google or APNs.');
      return;
    }
    const registration: DeviceRegistration = {
      user_id: userId ?? 0,
      registration_code: registrationId,
      device_type: deviceType ?? '',
      device_uuid: deviceUUID ?? '',
      device_os_version: deviceVersion ?? '',
      bundle_version: phoneStorage.getItem('k7r_code_bundle_identifier') ?? 0,
      app_version: appVersion,
    };
    const listener = app.pushNotificationPluginListener;
    // Somebody else uses the phone by now: this one may have reached the server after theirs.
    const takeLate = () => {
      const { pushNotificationPluginListener: newer } = app;
      if (newer !== listener) this._registerLater(newer, shortPause);
    };
    try {
      await askServer(app, 'POST', '/device', registration, { takeLate });
      this._registered = this._user;
      if (listener) listener.isForOthers = false;
    } catch (failure) {
      console.error('This phone could not be registered for notifications:', withoutData(String(failure)));
      this._registerLater(listener, pause);
    }
  }

  private _registerLater(listener: PushNotificationRegistration | null, pause: number): void {
    const app = this._app;
    const again = (nextPause: number) => {
      stopWaiting();
      stopWatching();
      if (listener !== app.pushNotificationPluginListener) return; // somebody has signed in since
      if (app.password) void this._register(nextPause);
      else app.session.after(0, () => this._registerLater(listener, pause)); // a shell may still be telling of the return
    };
    const stopWaiting = app.session.after(pause, () => again(Math.min(2 * pause, 600_000)));
    const stopWatching = app.session.own(onReturn(() => again(pause)));
  }

  /** Writes down which patients the user has seen, and where in the app. */
  logHipaa(
    patientsSeenByUser: PatientKey | PatientKey[],
    sectionName: string,
    fnSuccessLogHipaa?: (() => void) | null,
    fnErrorLogHipaa?: (() => void) | null,
  ): void {
    const patients = [patientsSeenByUser]
      .flat()
      .map(({ person_id, encntr_id }) => ({ person_id, encntr_id }));
    this._app.apiCall(
      true,
      '/log_hipaa',
      { user_id: this._app.userId ?? undefined, program_name: sectionName, program_detail: '', patients },
      () => fnSuccessLogHipaa?.(),
      failure => {
        console.error('Error trying to create a log for hippa:', withoutData(String(failure)));
        fnErrorLogHipaa?.();
      },
      false,
      { isWrite: true },
    );
  }

  /** Sends a video from the phone's storage. A failure hands over the server's answer, if there was one. */
  async uploadVideoFileToServerAsBinary(
    resource: string,
    { path, fileKey, fileName, mimeType, length }: VideoFile,
    isChunkRequired: boolean,
    callbackSuccess: (reply: MediaAttachment) => void,
    callbackFail: (body?: string) => void,
  ): Promise<void> {
    const { session } = this._app;
    const upload = () => {
      const { query, headers } = serverAccess(this._app);
      const file = { path, fileKey, fileName, mimeType, chunked: isChunkRequired };
      const fields = { length: String(length), filename: fileName };
      const address = `${this._app.daxelApiUrl}${resource}?${[`r=${resource}`, ...query].join('&')}`;
      return camera().upload({ url: encodeURI(address), headers, ...file, fields }, session.signal);
    };
    let reply: MediaAttachment;
    try {
      const { body } = await upload().catch(async (error: UploadError) => {
        if (error.reply?.status === 401 && (await this._app.reopenSession())) return upload();
        throw error;
      });
      reply = readAttachment(JSON.parse(body));
    } catch (error) {
      const { code, reply: refusal }: Partial<UploadError> = Object(error);
      console.error('Error uploading the file:', uploadErrors[code ?? 0] ?? '');
      if (!session.ended) callbackFail(refusal?.body);
      return;
    }
    if (!session.ended) callbackSuccess(reply);
  }

  /** Android asks the user for what isn't granted yet. Newer versions neither grant nor need those of the storage. */
  async requestAndroidPermissions(
    listRequestedPermissions: Permission[],
    onSuccessCallback: () => void,
    onErrorCallback: () => void,
  ): Promise<void> {
    const { permissions, device } = phone() ?? {};
    const isNewer = Number.parseInt(device?.version ?? '', 10) >= 13;
    const needed = listRequestedPermissions.filter(name => !(isNewer && name.endsWith('_EXTERNAL_STORAGE')));
    const ask = async () =>
      needed.length === 0 || (await permissions?.has(needed)) || (await permissions?.request(needed));
    const isGranted = await ask().catch(() => false); // a phone that can't ask grants nothing
    if (isGranted) onSuccessCallback();
    else onErrorCallback();
  }
}
