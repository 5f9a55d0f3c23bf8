// The screens that a site delivers: those of the app on this server, under a newer version.
import { createECDH, createHash, createPrivateKey } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import { bundleOf, publicKeyOf, scriptEntry, signBundle } from '../../scripts/codeBundle.mjs';
import type { Hospital } from './Hospital';
import type { Incoming } from './http';
import { HttpError } from './refusals';

/**
 * What is wrong with a bundle: changed after it was signed, one of its scripts throws, the app can't be created, it needs
 * a newer app than is installed.
 */
export type BundleKind = 'sound' | 'tampered' | 'throwing' | 'breaking' | 'ahead';

/** What `npm run bundle` has made. */
export interface OwnBundle {
  identifier: string;
  text: string;
}

/** The same at each start, so that a phone's stored bundle stays valid. It protects nothing. */
function demoKey() {
  const pair = createECDH('prime256v1');
  pair.setPrivateKey(createHash('sha256').update('simulated hospital').digest());
  const point = pair.getPublicKey();
  const [d, x, y] = [pair.getPrivateKey(), point.subarray(1, 33), point.subarray(33)].map(it =>
    it.toString('base64url'),
  );
  return createPrivateKey({ format: 'jwk', key: { kty: 'EC', crv: 'P-256', d, x, y } });
}

const privateKey = demoKey();
export const codeBundlePublicKey = publicKeyOf(privateKey);

/** Phones fetch the bundle anew after each start of the server. */
const startedAt = Math.floor(Date.now() / 1000);

export function bundleProfile({ site, address }: Hospital) {
  return site.bundle
    ? {
        code_bundler_identifier:
          typeof site.bundle === 'string' ? `${site.bundle}-${startedAt}` : site.bundle.identifier,
        code_download_url: `${address}/bundle`,
      }
    : { code_bundler_identifier: '', code_download_url: '' };
}

async function packedFile(name: string, { url }: Incoming): Promise<string> {
  const response = await fetch(new URL(`/${name}`, url));
  if (!response.ok) throw new HttpError(404, 'This server has no app');
  return response.text();
}

export async function answerBundle(hospital: Hospital, incoming: Incoming): Promise<Response> {
  const { site } = hospital;
  await hospital.carryOut({ resource: 'GET /bundle', request: null, ...incoming.record }, () => undefined);
  if (typeof site.bundle === 'object') return bundleAnswer(site.bundle.text);
  const { identifier, content } = await bundleOf(file => packedFile(file, incoming), {
    release_version: '4.11.0',
    commit_hash: '0123abcd',
    project_branch: 'simulated',
  });
  if (site.bundle === 'throwing') {
    content.files.push(scriptEntry(identifier, 'late.js', 'throw new Error("This script always fails")'));
  } else if (site.bundle === 'breaking') {
    const broken = 'class { constructor() { throw new Error("This app always fails") } }';
    const register = `DAXEL.start.registerScreens({ DAXELMobile: ${broken} })`;
    content.files.push(scriptEntry(identifier, 'broken.js', register));
  } else if (site.bundle === 'ahead') {
    const screens = content.files.at(-1);
    if (screens) screens.content = screens.content.replace('ui.markup', 'ui.newerMarkup');
  }
  const text = signBundle(content, privateKey);
  return bundleAnswer(site.bundle === 'tampered' ? text.replace('4.11.0', '4.12.0') : text);
}

function bundleAnswer(text: string): Response {
  const body = gzipSync(text);
  return new Response(new Uint8Array(body), {
    statusText: 'OK',
    headers: {
      'Content-Type': 'application/json; charset=utf-8',
      'Content-Encoding': 'gzip',
      'Content-Length': String(body.length),
    },
  });
}
