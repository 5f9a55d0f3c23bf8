import { JSEncrypt } from 'jsencrypt';
import type { SiteCodeProfile } from '../app/session/sessionResources';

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

type Key = ReturnType<JSEncrypt['getKey']>;

/** RSA with the padding of PKCS #1 v1.5, in base64. */
function encrypt(text: string, publicKey: string): string {
  const rsa = new JSEncrypt();
  rsa.setPublicKey(publicKey);
  // Without a key the library would make one of its own.
  const key = publicKey ? rsa.getKey() : undefined;
  const { n: modulus } = { ...key } as { n?: object | null };
  if (!key || !modulus) throw new Error("The password can't be encrypted with the site's key.");
  const BigInteger = modulus.constructor as new (bytes: number[]) => ReturnType<Key['doPublic']>;
  const encrypted = key.encrypt(text, (_text, size) => new BigInteger(pad(text, size)));
  return btoa(String.fromCharCode(...(encrypted.match(/../g) ?? []).map(byte => Number.parseInt(byte, 16))));
}

/** 0, 2, random bytes, 0 and the text. The library's own padding garbles signs such as emoji. */
function pad(text: string, size: number): number[] {
  const message = new TextEncoder().encode(text);
  const room = size - message.length - 3;
  if (room < 8) throw new Error("The password is too long for the site's key.");
  const random = crypto.getRandomValues(new Uint32Array(room));
  return [0, 2, ...Array.from(random, number => (number % 255) + 1), 0, ...message];
}
