// Screens as one signed file, which a site delivers and the app runs in place of its own.
import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto';
import { readFileSync } from 'node:fs';

/** A private key, and the public one as the app's settings hold it. @param {string} file */
export function readKey(file) {
  const key = privateKeyIn(readFileSync(file));
  if (key?.asymmetricKeyDetails?.namedCurve !== 'prime256v1')
    throw Object.assign(new Error(`${file} holds no private key of the curve P-256.`), { path: file });
  return { key, publicKey: publicKeyOf(key) };
}

/** @param {Buffer} text */
function privateKeyIn(text) {
  try {
    return createPrivateKey(text);
  } catch {
    return undefined;
  }
}

/** @param {import('node:crypto').KeyObject} privateKey */
export function publicKeyOf(privateKey) {
  return createPublicKey(privateKey).export({ type: 'spki', format: 'der' }).toString('base64');
}

/**
 * The signature comes first and covers all that follows it, as it stands.
 * @param {object} content
 * @param {import('node:crypto').KeyObject} privateKey
 */
export function signBundle(content, privateKey) {
  const text = JSON.stringify(content);
  const signature = sign('sha256', Buffer.from(text), { key: privateKey, dsaEncoding: 'ieee-p1363' });
  return `{"signature":"${signature.toString('base64')}",${text.slice(1)}`;
}

/**
 * Each script ends by telling the app that it has run.
 * @param {string} bundleId
 * @param {string} name
 * @param {string} content
 */
export function scriptEntry(bundleId, name, content) {
  const call = `registerCodeBundleFile(${JSON.stringify(bundleId)}, ${JSON.stringify(name)});`;
  return { name, extension: 'js', content: `${content}\n;${call}\n` };
}

/**
 * What a bundle holds, and an identifier that changes with every change of the packed files.
 * @param {(file: string) => string | Promise<string>} read
 * @param {{ release_version: string, commit_hash: string, project_branch: string }} bundle_details
 */
export async function bundleOf(read, bundle_details) {
  const names = ['app.css', 'screens.css', 'app.js', 'screens.js'];
  const packed = await Promise.all(names.map(async name => ({ name, content: await read(name) })));
  const hash = createHash('sha256').update(JSON.stringify(packed)).digest('hex');
  const identifier = `${bundle_details.release_version}-${hash.slice(0, 8)}`;
  const files = packed.map(({ name, content }) =>
    name.endsWith('.css') ? { name, extension: 'css', content } : scriptEntry(identifier, name, content),
  );
  return { identifier, content: { files, bundle_details } };
}
