import { expect, test } from 'vitest';
import { passwordForm } from './passwordForm';

// Example 2.12 of RSA Laboratories' test vectors for the encryption of PKCS #1 v1.5; its message is "J".
const user_pw_pub_key = `-----BEGIN PUBLIC KEY-----
MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQCYtwWCyoCP0dNQlWKg7zBa9tmH
VEOzW98k1TY1Pj8SKNzRKnhWg1bG/zI6v3KsHNv+cS+0n+WUpaIXXUi2cyU42N83
y5cL5KW1YsPymNud33VgeHeRjM7R0NHzdzOMDT0yB3l+hixl0RQ55YgXdSen3tkZ
ca3PkeLoNON/Bac2VQIDAQAB
-----END PUBLIC KEY-----`;
const modulus = BigInt(
  '0x98b70582ca808fd1d3509562a0ef305af6d9875443b35bdf24d536353e3f1228dcd12a78568356c6ff323abf72ac1cdbfe712fb49fe594a5a2175d48b6732538d8df37cb970be4a5b562c3f298db9ddf75607877918cced1d0d1f377338c0d3d3207797e862c65d11439e588177527a7ded91971adcf91e2e834e37f05a73655',
);
const privateExponent = BigInt(
  '0x0614a786052d284cd906a8e413f7622c050f3549c026589ea27750e0bed9410e5a7883a1e603f5c517ad36d49faac5bd66bcb8030fa8d309e351ddd782d843df975680ae73eea9aab289b757205dadb8fdfb989ec8db8e7095f51f24529f5637aa669331e2569f8b854abecec99aa264c3da7cc6866f0c0e1fb8469848581c73',
);
const published =
  'TE5ati0Mlnq4KSFCn/5Q0iQOfgoYdUiHVbt/9hWoyZq8N7LkcUepJ9e5jDDbJNqM014T17cUFNAyvQw844uJsRssP52DCBZxai6MzYx56cdJMae4qNsTEozkCyFZ5JjamPKqNS8jhTEGtmHYjtBv9mpW51ZZciC9EBWBU85cAmM=';

/** Removes the block's 0, 2, random bytes and 0. */
function decrypt(encrypted: string): string {
  const bytes = Uint8Array.from(atob(encrypted), sign => sign.charCodeAt(0));
  let [power, result] = [bytes.reduce((number, byte) => (number << 8n) | BigInt(byte), 0n), 1n];
  for (let exponent = privateExponent; exponent > 0n; exponent >>= 1n) {
    if (exponent & 1n) result = (result * power) % modulus;
    power = (power * power) % modulus;
  }
  const block: string[] = result.toString(16).padStart(256, '0').match(/../g) ?? [];
  expect(block.splice(0, 2)).toEqual(['00', '02']);
  const text = block.slice(block.indexOf('00') + 1);
  return new TextDecoder().decode(Uint8Array.from(text, byte => Number.parseInt(byte, 16)));
}

test('a site with tokens gets the password encrypted, each time in another form', () => {
  expect(decrypt(published)).toBe('J');
  const passwords = ['J', 'Pässwörd € 😀', 'Pässwörd € 😀'];
  const forms = passwords.map(it => passwordForm(it, { auth_type: 'TOKEN', user_pw_pub_key }));
  expect(forms.map(({ text }) => decrypt(text))).toEqual(passwords);
  expect(forms[1]).not.toEqual(forms[2]);
});

test('where passwords expire, the form holds its end', () => {
  const inTwelveHours = Math.floor(Date.now() / 1000) + 43_200;
  const { text, expires } = passwordForm('demo', { auth_type: 'PW_ENCRYPT_EXPIRE', user_pw_pub_key });
  expect(decrypt(text)).toBe(`{"password":"demo","expires":${expires}}`);
  expect((expires ?? 0) - inTwelveHours).toBeOneOf([0, 1]);
});

test('elsewhere the password goes as typed, and without a usable key it does not go at all', () => {
  for (const auth_type of ['LEGACY', undefined] as const) {
    expect(passwordForm(' demo"', { auth_type })).toEqual({ text: ' demo"' });
  }
  for (const user_pw_pub_key of [undefined, 'no key']) {
    expect(() => passwordForm('demo', { auth_type: 'TOKEN', user_pw_pub_key })).toThrow();
  }
  expect(() => passwordForm('x'.repeat(118), { auth_type: 'TOKEN', user_pw_pub_key })).toThrow();
});
