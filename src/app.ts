// What the first page needs: the application object, and the pages that lead to the start page.
import { DAXELMobile } from './app/DAXELMobile';
import { DMBiometricAuthenticationSettings } from './signin/DMBiometricAuthenticationSettings';
import { DMLogin } from './signin/DMLogin';
import { MFAEnrollmentTutorialScreen } from './signin/MFAEnrollmentTutorialScreen';
import { registerScreens } from './start';

const classes = {
  DAXELMobile,
  DMBiometricAuthenticationSettings,
  DMLogin,
  MFAEnrollmentTutorialScreen,
};
export type FirstClasses = typeof classes;
registerScreens(classes);
