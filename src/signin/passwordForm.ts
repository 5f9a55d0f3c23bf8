import { JSEncrypt } from 'jsencrypt';
import type { SiteCodeProfile } from '../app/sessionResources';

/** A password as a site's proxy takes it. */
export interface PasswordForm {
  text: string;
  /** In seconds since 1970, where the proxy refuses the form from then on. */
  expires?: number;
}

const twelveHours = 12 * 60 * 60;

export function passwordForm(
  password: string,
  { auth_type, user_pw_pub_key = '' }: Pick<SiteCodeProfile, 'auth_type' | 'user_pw_pub_key'>,
): PasswordForm {
  if (auth_type === 'TOKEN') return { text: encrypt(password, user_pw_pub_key) };
  if (auth_type !== 'PW_ENCRYPT_EXPIRE') return { text: password };
  const expires = Math.floor(Date.now() / 1000) + twelveHours;
  return { text: encrypt(JSON.stringify({ password, expires }), user_pw_pub_key), expires };
}

/** RSA with the padding of PKCS #1 v1.5, in base64. */
function encrypt(text: string, publicKey: string): string {
  const rsa = new JSEncrypt();
  rsa.setPublicKey(publicKey);
  // Without a key the library would make one of its own.
  const encrypted = publicKey && rsa.encrypt(text);
  if (!encrypted) throw new Error("The password can't be encrypted with the site's key.");
  return encrypted;
}
