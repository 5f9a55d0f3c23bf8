import { createHmac } from 'node:crypto';

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';

function decodeBase32(text: string): Buffer {
  const bits = [...text.toUpperCase().replace(/[\s=]/g, '')]
    .map(letter => alphabet.indexOf(letter).toString(2).padStart(5, '0'))
    .join('');
  return Buffer.from((bits.match(/.{8}/g) ?? []).map(byte => Number.parseInt(byte, 2)));
}

/** The six digits for a moment in seconds (RFC 6238 with its defaults). */
export function oneTimeCode(secret: string, seconds = Date.now() / 1000): string {
  const step = Buffer.alloc(8);
  step.writeBigUInt64BE(BigInt(Math.floor(seconds / 30)));
  const digest = createHmac('sha1', decodeBase32(secret)).update(step).digest();
  const offset = digest.readUInt8(digest.length - 1) & 15;
  return String((digest.readUInt32BE(offset) & 0x7fffffff) % 1_000_000).padStart(6, '0');
}

/** The clocks may differ by half a minute. */
export function isCurrentCode(secret: string, code: string): boolean {
  const now = Date.now() / 1000;
  return [now, now - 30, now + 30].some(moment => oneTimeCode(secret, moment) === code);
}
