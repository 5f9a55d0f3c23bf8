import type { Notice } from '../app/MediatorEvents';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    /** A site code has been typed or scanned, and is stored. One of the two runs once its registration has ended. */
    UserEnteredSiteCode: Notice<[onRegistered?: () => void, onFailed?: () => void]>;
  }
}
