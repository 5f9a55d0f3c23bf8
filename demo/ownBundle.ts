import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { readKey } from '../scripts/codeBundle.mjs';
import { root } from '../scripts/prepare.mjs';
import type { OwnBundle } from './hospital/bundles';

/** The newest of `npm run bundle`, and the setting with which the app accepts what this private key has signed. */
export function readOwnBundle(keyFile: string): { bundle: OwnBundle; codeBundlePublicKey: string } {
  const codeBundlePublicKey = readKey(keyFile).publicKey;
  const folder = join(root, 'dist-bundle');
  const ageOf = (name: string) => statSync(join(folder, name)).mtimeMs;
  const names = existsSync(folder) ? readdirSync(folder).filter(name => name.endsWith('.json')) : [];
  const newest = names.toSorted((a, b) => ageOf(a) - ageOf(b)).at(-1);
  if (!newest)
    throw Object.assign(new Error('There is no bundle yet. Make one: npm run bundle'), { path: folder });
  const text = readFileSync(join(folder, newest), 'utf8');
  return {
    bundle: { identifier: newest.replace('.json', ''), text },
    codeBundlePublicKey,
  };
}
