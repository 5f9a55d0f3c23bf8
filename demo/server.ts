import { once } from 'node:events';
import { readdirSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { packDemo } from '../scripts/pack.mjs';
import { root } from '../scripts/prepare.mjs';
import { Hospital } from './hospital/Hospital';
import { HospitalServer } from './hospital/HospitalServer';
import { HttpError, refusedAuthorisations, refusedUsers } from './hospital/refusals';
import { type Site, sites } from './hospital/sites';
import { readOwnBundle } from './ownBundle';
import { PackedApp } from './PackedApp';
import { demoSettings } from './settings';

const sources = ['src', 'public', 'demo/phone'];

function newestSource(): number {
  const files = sources.flatMap(folder =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map(file =>
      join(root, folder, file),
    ),
  );
  return Math.max(...files.map(file => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0));
}

/** Packs the app at the start, and again when a page is opened after a source has changed. */
class FreshApp {
  private _packed = 0;
  private _packing: Promise<string | undefined> = Promise.resolve(undefined);

  constructor(readonly folder: string) {}

  /** Resolves to the error when the sources can't be packed. */
  upToDate(): Promise<string | undefined> {
    const newest = newestSource();
    if (newest > this._packed) {
      this._packed = newest;
      this._packing = this._packing.then(() => packDemo(this.folder)).then(() => undefined, String);
    }
    return this._packing;
  }
}

/** Some browsers ask localhost at [::1] first. Another program there would answer in the place of this one. */
async function checkSecondAddress(port: number): Promise<void> {
  const server = createServer().listen(port, '::1');
  await once(server, 'listening').catch(error => {
    if (error.code === 'EADDRINUSE') throw error;
  });
  server.close();
}

export async function startDemo(port: number): Promise<string> {
  await checkSecondAddress(port);
  const fresh = new FreshApp(join(root, `.build/demo-${port}`));
  const keyFile = process.env.BUNDLE_PRIVATE_KEY;
  const own = keyFile ? readOwnBundle(keyFile) : undefined;
  const app = new PackedApp(fresh.folder, () => ({
    ...demoSettings(server.siteCodeUrl),
    ...(own && { codeBundlePublicKey: own.codeBundlePublicKey }),
  }));
  const server = new HospitalServer(async ({ url }) => {
    const fault = url.pathname === '/' && (await fresh.upToDate());
    if (fault) throw new HttpError(500, fault);
    return app.answer(url);
  });
  await server.listen(port);
  for (const [siteCode, site] of Object.entries<Site>(sites))
    server.add(new Hospital(siteCode, site.bundle && own ? { ...site, bundle: own.bundle } : site));
  return greeting(server) + ((await fresh.upToDate()) ?? '');
}

function greeting({ origin, hospitals }: HospitalServer): string {
  const users = hospitals.get('DEMO')?.data.users.map(({ username }) => username) ?? [];
  const secret = hospitals.get('TOKEN')?.data.users[0]?.multiFactorSecret;
  return `
DAXEL Mobile         ${origin}
in a phone           ${origin}/?phone=android   ${origin}/?phone=ios
failures, QR codes   ${origin}/hospital

Site codes           ${[...hospitals.keys()].join('  ')}
Users                ${users.filter(name => !(name in refusedAuthorisations)).join('  ')}
Password             demo   (TOKEN also asks for the multi-factor secret ${secret})
Refused at sign-in   ${Object.keys(refusedUsers).join('  ')}
Refused after it     ${Object.keys(refusedAuthorisations).join('  ')}
`;
}
