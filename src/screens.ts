import { DAXELMobile } from './app/DAXELMobile';
import { DMVoiceButton } from './handoff/DMVoiceButton';
import { DMInboxCriticalResultsBanner } from './inbox/DMInboxCriticalResultsBanner';
import { DMInboxPage } from './inbox/DMInboxPage';
import { DMNavFooter } from './navigation/DMNavFooter';
import { DMNavPanel } from './navigation/DMNavPanel';
import { DMPatientList } from './patientlist/DMPatientList';
import { DMPatientListPage } from './patientlist/DMPatientListPage';
import { DMProviderHandoff } from './patientlist/DMProviderHandoff';
import { DMProviderSearch } from './patientlist/DMProviderSearch';
import { DMHandoffNew } from './patientlist/openHandoff';
import {
  DMAddTask,
  DMPatientListAcuityDialog,
  DMPatientListDischargePlanDialog,
  DMPatientListTaskListDialog,
} from './patientlist/rowDialogs';
import { DMAddPatient } from './patients/DMAddPatient';
import { DMBiometricAuthenticationSettings } from './signin/DMBiometricAuthenticationSettings';
import { DMLogin } from './signin/DMLogin';
import { MFAEnrollmentTutorialScreen } from './signin/MFAEnrollmentTutorialScreen';
import { registerScreens } from './start';
import { DMTeamSecurityWarn } from './teams/DMTeamSecurityWarn';

declare module './start/classes' {
  interface ScreenClasses {
    DAXELMobile: typeof DAXELMobile;
  }
}

registerScreens({
  DAXELMobile,
  DMAddPatient,
  DMAddTask,
  DMBiometricAuthenticationSettings,
  DMHandoffNew,
  DMInboxCriticalResultsBanner,
  DMInboxPage,
  DMLogin,
  DMNavFooter,
  DMNavPanel,
  DMPatientList,
  DMPatientListAcuityDialog,
  DMPatientListDischargePlanDialog,
  DMPatientListPage,
  DMPatientListTaskListDialog,
  DMProviderHandoff,
  DMProviderSearch,
  DMTeamSecurityWarn,
  DMVoiceButton,
  MFAEnrollmentTutorialScreen,
});
