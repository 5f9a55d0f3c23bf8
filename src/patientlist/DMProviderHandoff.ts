import { standIn } from '../app/standIn';

declare module '../start/classes' {
  interface ScreenClasses {
    DMProviderHandoff: typeof DMProviderHandoff;
  }
}

/** The place of the sign-out to another provider; built with the patient list page. */
export const DMProviderHandoff = standIn<HTMLElement>('Select Role');
