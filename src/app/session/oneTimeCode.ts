import { hmac } from '@noble/hashes/hmac.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { Secret, TOTP } from 'otpauth/bare';

/** The code that a user's multi-factor secret gives at this moment (RFC 6238). Throws when the secret is no Base32 text. */
export function oneTimeCode(secret: string, now = Date.now()): string {
  return TOTP.generate({
    secret: Secret.fromBase32(secret),
    timestamp: now,
    hmac: (_algorithm, key, message) => hmac(sha1, key, message),
  });
}

/** Where the phone's protected store keeps that secret: each site and user has one. */
export function multiFactorKey(clientId: string | null, userId: number | string | null): string {
  return `mfa_totp_secret_${clientId}_${userId}`;
}
