// For tests that run inside the browser: an application object whose user has signed in at a hospital of its own.
import { onTestFinished } from 'vitest';
import { type HospitalClient, newHospital } from '../../demo/hospital/client';
import { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage, secretOwner } from '../app/device/phoneStorage';
import type { SiteCodeProfile } from '../app/session/sessionResources';
import { closeInsideToasts } from '../ui';

export interface SignedInApp {
  app: DAXELMobile;
  hospital: HospitalClient;
}

/** At a site that takes the password as typed; the start page isn't open yet. */
export async function signedInApp(site: 'DEMO' | 'NEWER' = 'DEMO'): Promise<SignedInApp> {
  const hospital = await newHospital(site);
  const registered = await fetch(`${hospital.siteCodeUrl}/site_code/${hospital.siteCode}`);
  const profile: SiteCodeProfile = (await registered.json()).data.profiles[0];

  phoneStorage.setItem('k7r_dm_username', 'demo');
  const app = new DAXELMobile(hospital.siteCodeUrl, '4.10.0', '000000000', 'org.example.daxelmobile');
  onTestFinished(() => {
    app.endSession();
    closeInsideToasts();
    phoneStorage.removeItem(`k7r_dm_journal_${secretOwner('demo')}`);
    phoneStorage.removeItem('k7r_dm_username');
    location.hash = ''; // or the next app's router would go on here
    // Each message uncovers the one before.
    const close = () => document.querySelector<HTMLElement>('.ui-toast > .ui-icon-button');
    while (close()) close()?.click();
  });
  app.mediator.broadcast('SiteCodeRegistered', [
    profile.current_app_version,
    profile.features,
    profile.client_id,
    profile.web_api_url,
  ]);
  Object.assign(app, {
    userId: 1001,
    username: 'demo',
    password: 'demo',
    proxyURL: profile.proxy_location,
    cernerApiUrl: profile.server,
    domain: profile.domain,
    reportName: profile.report_name,
    authType: profile.auth_type ?? null,
  } satisfies Partial<DAXELMobile>);
  await new Promise<void>((resolve, reject) => app.authorizeDaxelAPI(resolve, reject));
  return { app, hospital };
}
