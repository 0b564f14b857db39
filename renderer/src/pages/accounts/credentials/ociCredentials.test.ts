import { expect, test } from 'vitest';
import { buildOciCredentials, parseOciConfig, parseOciPrivateKey } from './ociCredentials.ts';

/** Laid out as common tools write it. */
function pem(label: string, bytes = 1200, headers = ''): string {
  const lines = btoa('\x07'.repeat(bytes)).match(/.{1,64}/g)!;
  return [`-----BEGIN ${label}-----`, headers + lines.join('\n'), `-----END ${label}-----`, ''].join('\n');
}
const plain = pem('PRIVATE KEY');
const headers = 'Proc-Type: 4,ENCRYPTED\nDEK-Info: AES-256-CBC,C62EFC050178B47A\n';

test.each([
  ['PKCS#8', plain],
  ['PKCS#1', pem('RSA PRIVATE KEY')],
  ['encrypted PKCS#8', pem('ENCRYPTED PRIVATE KEY')],
  ['an encrypted key with headers', pem('RSA PRIVATE KEY', 1200, `${headers}\n`)],
  ['a key of 64 bytes', pem('PRIVATE KEY', 64)],
])('%s is a private key, whatever its line ends and the line after it', (_, key) => {
  expect(parseOciPrivateKey(key)).toBe(key);
  expect(parseOciPrivateKey(`\uFEFF${key.replaceAll('\n', '\r\n')}OCI_API_KEY\r\n`)).toBe(key);
});

test.each([
  ['a public key', pem('PUBLIC KEY')],
  ['an elliptic-curve key', pem('EC PRIVATE KEY')],
  ['headers without their blank line', pem('RSA PRIVATE KEY', 1200, headers)],
  ['a key of 63 bytes', pem('PRIVATE KEY', 63)],
  ['two keys', plain + plain],
  ['a path', '~/.oci/key.pem'],
])('%s is no private key', (_, key) => {
  expect(() => parseOciPrivateKey(key)).toThrow('invalidKey');
});

const identity = {
  user: 'ocid1.user.oc1..aaa',
  tenancy: 'ocid1.tenancy.oc1..bbb',
  fingerprint: Array.from({ length: 16 }, () => 'a1').join(':'),
  region: 'us-ashburn-1',
};
const entries = Object.entries(identity).map(([name, value]) => `${name} = ${value}`);
const config = (...lines: string[]) => lines.join('\r\n');

test.each([
  ['without a profile line', config('# mine', ...entries, 'key_file=<path>')],
  ['its only profile', config('[prod]', ...entries)],
  [
    'DEFAULT among others, opened twice',
    config('[ DEFAULT ] # a', ...entries.slice(1), '[b]', '[DEFAULT]', entries[0]!),
  ],
  ['with comments behind the values', config(...entries.map(entry => `${entry} ; note`))],
])('a configuration is read %s', (_, text) => {
  expect(parseOciConfig(text)).toEqual(identity);
});

test.each([
  ['two profiles of other names', config('[a]', ...entries, '[b]', ...entries)],
  ['an incomplete DEFAULT beside a complete one', config('[DEFAULT]', entries[0]!, '[b]', ...entries)],
  ['a field given twice', config(...entries, entries[0]!)],
  ['a line that is no entry', config(...entries, 'pass phrase')],
  ['a comment glued to a value', config(...entries.slice(0, 3), `${entries[3]}#home`)],
])('a configuration is refused for %s', (_, text) => {
  expect(() => parseOciConfig(text)).toThrow('invalidConfig');
});

test('the engine gets the whole key encoded and the passphrase as typed; the identity is judged first', () => {
  const sent = buildOciCredentials({ ...identity, user: ` ${identity.user} `, key: plain, keyPassword: ' a ' });
  expect(sent).toEqual({ ...identity, key: btoa(plain), keyPassword: ' a ' });
  expect(() => buildOciCredentials({ ...identity, region: 'home', key: '' })).toThrow('invalidConfig');
  expect(() => buildOciCredentials(identity)).toThrow('invalidKey');
});
