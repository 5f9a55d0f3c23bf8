import { DAXELMobile } from './app/DAXELMobile';
import { DMInboxCriticalResultsBanner } from './inbox/DMInboxCriticalResultsBanner';
import { DMInboxPage } from './inbox/DMInboxPage';
import { DMPatientList } from './patientlist/DMPatientList';
import { DMPatientListPage } from './patientlist/DMPatientListPage';
import { DMHandoffNew } from './patientlist/openHandoff';
import {
  DMAddTask,
  DMPatientListAcuityDialog,
  DMPatientListDischargePlanDialog,
  DMPatientListTaskListDialog,
} from './patientlist/rowDialogs';
import { DMBiometricAuthenticationSettings } from './signin/DMBiometricAuthenticationSettings';
import { DMLogin } from './signin/DMLogin';
import { registerScreens } from './start';

declare module './start/classes' {
  interface ScreenClasses {
    DAXELMobile: typeof DAXELMobile;
  }
}

registerScreens({
  DAXELMobile,
  DMAddTask,
  DMBiometricAuthenticationSettings,
  DMHandoffNew,
  DMInboxCriticalResultsBanner,
  DMInboxPage,
  DMLogin,
  DMPatientList,
  DMPatientListAcuityDialog,
  DMPatientListDischargePlanDialog,
  DMPatientListPage,
  DMPatientListTaskListDialog,
});
