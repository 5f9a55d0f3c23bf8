import { constants, generateKeyPairSync, privateDecrypt } from 'node:crypto';
import type { AuthType } from '../../src/app/session/sessionResources';

const keys = generateKeyPairSync('rsa', { modulusLength: 2048 });

export const publicKey = keys.publicKey.export({ type: 'spki', format: 'pem' }).toString();

/** Node no longer removes this padding (PKCS #1 v1.5) by itself: 0, 2, random bytes, 0, text. */
function decrypt(encrypted: string): string | undefined {
  try {
    const padding = constants.RSA_NO_PADDING;
    const block = privateDecrypt({ key: keys.privateKey, padding }, Buffer.from(encrypted, 'base64'));
    const end = block.indexOf(0, 2);
    return block[0] === 0 && block[1] === 2 && end >= 10 ? block.toString('utf8', end + 1) : undefined;
  } catch {
    return undefined;
  }
}

/** The password as typed, from the form in which a site of this type gets it; nothing when it is malformed or has expired. */
export function readPassword(form: string, authType: AuthType | undefined): string | undefined {
  if (authType === 'TOKEN') return decrypt(form);
  if (authType !== 'PW_ENCRYPT_EXPIRE') return form;
  try {
    const { password, expires } = JSON.parse(decrypt(form) ?? '');
    const hoursLeft = (expires - Date.now() / 1000) / 3600;
    // Twelve by the phone's clock, which may be a little ahead.
    return typeof password === 'string' && hoursLeft > 0 && hoursLeft < 12.1 ? password : undefined;
  } catch {
    return undefined;
  }
}
