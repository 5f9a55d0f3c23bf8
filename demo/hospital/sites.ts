import type { AuthType, SiteCodeProfile } from '../../src/app/sessionResources';

export interface Site {
  name: string;
  authType?: AuthType;
  features: string[];
  /** Sign-in needs a one-time code. */
  multiFactor?: boolean;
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
  EXPIRE: { name: 'Expiring Password Hospital', authType: 'PW_ENCRYPT_EXPIRE', features: ['NO_APP_STORE'] },
} satisfies Record<string, Site>;

export type SiteName = keyof typeof sites;
