export interface CodeBundleEntry {
  /** Becomes the id of the element that carries it; a script registers under this name. */
  name: string;
  /** "css", "js", or "tpl" for a template. */
  extension: string;
  content: string;
}

interface CodeBundleDetails {
  release_version: string;
  commit_hash: string;
  project_branch: string;
}

/** Screens that a site delivers in place of the packaged ones. */
interface CodeBundleFile {
  /** In the order in which they are put to work. */
  files: CodeBundleEntry[];
  bundle_details?: CodeBundleDetails;
}

/** A bundle's text begins with its signature, which covers all the rest. */
const signatureFirst = /^\{"signature":"([\w+/]+=*)",/;

const bytesOf = (base64: string) => Uint8Array.from(atob(base64), character => character.charCodeAt(0));

/**
 * Reads a bundle's text. Rejects unless the holder of the key that belongs to `codeBundlePublicKey` has signed it;
 * without that setting no bundle is accepted. Nothing is parsed but the very text that was signed.
 */
export async function openBundle(text: string): Promise<CodeBundleFile> {
  const publicKey = window.codeBundlePublicKey;
  if (!publicKey) throw new Error('codeBundlePublicKey is not set');
  const [start = '', signature] = signatureFirst.exec(text) ?? [];
  if (!signature) throw new Error('The bundle is not signed');

  const signed = `{${text.slice(start.length)}`;
  const curve = { name: 'ECDSA', namedCurve: 'P-256' };
  const isGenuine = await crypto.subtle.verify(
    { name: 'ECDSA', hash: 'SHA-256' },
    await crypto.subtle.importKey('spki', bytesOf(publicKey), curve, false, ['verify']),
    bytesOf(signature),
    new TextEncoder().encode(signed),
  );
  if (!isGenuine) throw new Error("The bundle's signature is not that of its text");

  const { files, bundle_details } = JSON.parse(signed);
  return { files: Array.isArray(files) ? files : [], bundle_details };
}
