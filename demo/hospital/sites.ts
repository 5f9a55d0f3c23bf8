import type { AuthType, SiteCodeProfile } from '../../src/app/session/sessionResources';
import type { BundleKind, OwnBundle } from './bundles';

export interface Site {
  name: string;
  authType?: AuthType;
  features: string[];
  /** Sign-in needs a one-time code. */
  multiFactor?: boolean;
  /** Delivers its own screens to phones. */
  bundle?: BundleKind | OwnBundle;
  /** What else differs in the site's profile. */
  profile?: Partial<SiteCodeProfile>;
}

/** The simulated sites, by site code. */
export const sites = {
  DEMO: { name: 'Demo General Hospital', authType: 'LEGACY', features: ['MESSAGING', 'REMINDERS', 'VOICE'] },
  TOKEN: {
    name: 'Token Memorial Hospital',
    authType: 'TOKEN',
    features: ['MESSAGING', 'REMINDERS', 'BLOCK_SCREENSHOTS'],
    multiFactor: true,
  },
  NEWER: { name: 'Newer Service Clinic', features: ['MESSAGING', 'REMINDERS', 'USE_DAXEL_V5_API'] },
  BUNDLE: { name: 'Own Screens Hospital', features: ['MESSAGING', 'REMINDERS'], bundle: 'sound' },
  EXPIRE: { name: 'Expiring Password Hospital', authType: 'PW_ENCRYPT_EXPIRE', features: ['NO_APP_STORE'] },
} satisfies Record<string, Site>;

export type SiteName = keyof typeof sites;
