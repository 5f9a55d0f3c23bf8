import { type Permission, phone } from '../phone';
import { PushNotificationRegistration } from '../start';
import type { DAXELMobile } from './DAXELMobile';
import type { PatientKey, TeamAssignment } from './sessionResources';

export interface VideoFile {
  fileKey: string;
  fileName: string;
  mimeType: string;
  /** In seconds. */
  length: number;
  path: string;
}

export interface MediaAttachment {
  media_type: string;
  media_uuid: string;
}

/** A patient's teams beside the user's own. The lists come in one after the other. */
export interface PatientProviderInfo {
  patient_teams?: TeamAssignment[];
  mutual_facilities?: TeamAssignment[] | false;
  mutual_services?: TeamAssignment[] | false;
  mutual_teams?: TeamAssignment[] | false;
}

/** Device registration, the access log and uploads. For now the phone is not registered, and videos can't be sent. */
export class DeviceServices {
  constructor(private readonly _app: DAXELMobile) {}

  registerDevice(): void {
    console.warn('This phone gets no notifications yet.');
  }

  /** Android asks once for access to Do Not Disturb, where the site sends messages. */
  registerPushNotifications(onPushPluginReady?: () => void): void {
    const asked = 'app_requested_dnd_access';
    const hasMessages = this._app.appFeatures.some(feature => feature.feature_name === 'MESSAGING');
    const asksAccess = hasMessages && localStorage.getItem(asked) === null;
    if (asksAccess) localStorage.setItem(asked, 'true');
    const registration = new PushNotificationRegistration();
    registration.initializePushNotificationListener(asksAccess, onPushPluginReady);
    this._app.pushNotificationPluginListener = registration;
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
        fnErrorLogHipaa?.();
        console.error('Error trying to create a log for hippa:', failure);
      },
      false,
      { isWrite: true },
    );
  }

  uploadVideoFileToServerAsBinary(
    _resource: string,
    _fileParams: VideoFile,
    _isChunkRequired: boolean,
    _callbackSuccess: (reply: MediaAttachment) => void,
    callbackFail: (body?: string) => void,
  ): void {
    callbackFail();
  }

  getPatientProviderInfo(_personId: number | null, _encounterId: number): PatientProviderInfo {
    return {};
  }

  async requestAndroidPermissions(
    listRequestedPermissions: Permission[],
    onSuccessCallback: () => void,
    onErrorCallback: () => void,
  ): Promise<void> {
    const granted = await phone()?.permissions.request(listRequestedPermissions);
    if (granted) onSuccessCallback();
    else onErrorCallback();
  }
}
