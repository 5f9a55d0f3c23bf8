import { DAXELMobile } from './app/DAXELMobile';
import { DMInboxPage } from './inbox/DMInboxPage';
import { DMPatientList } from './patientlist/DMPatientList';
import { DMPatientListPage } from './patientlist/DMPatientListPage';
import { DMHandoffNew } from './patientlist/openHandoff';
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
  DMBiometricAuthenticationSettings,
  DMHandoffNew,
  DMInboxPage,
  DMLogin,
  DMPatientList,
  DMPatientListPage,
});
