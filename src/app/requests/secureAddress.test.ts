import { expect, test } from 'vitest';
import { isSecureAddress } from './secureAddress';

test.each([
  ['https://registration.example.org/daxel', true],
  ['HTTPS://Registration.Example.org', true],
  ['http://localhost:8080/registration', true],
  ['http://127.0.0.1', true],
  ['http://[::1]:80', true],
  ['http://registration.example.org', false],
  ['http://localhost.example.org', false],
  ['http://127.0.0.1.example.org', false],
  ['http://localhost@example.org', false],
  ['ftp://localhost', false],
  ['javascript:alert(1)', false],
  ['registration.example.org', false],
])('%s: %s', (address, isSecure) => {
  expect(isSecureAddress(address)).toBe(isSecure);
});
