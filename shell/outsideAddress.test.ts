/*
 * Pins down which addresses pass unchanged, which lose query fields and which are refused.
 */
import { expect, test } from 'vitest';
import { outsideAddress } from './outsideAddress.ts';

// Field names are compared as written, so the encoded `att%61ch` matches no permitted name and is
// dropped like `attach`.
test.each([
  ['https://docs.example/a?attach=1', 'https://docs.example/a?attach=1'],
  ['mailto:ann@example.com', 'mailto:ann@example.com'],
  [
    'mailto:ann@example.com?subject=A%20bill&attach=/home/ann/.ssh/id_rsa&Body=Hello&attachment=x',
    'mailto:ann@example.com?subject=A%20bill&Body=Hello',
  ],
  ['mailto:?att%61ch=/etc/passwd', 'mailto:'],
])('%s is opened as %s', (url, opened) => {
  expect(outsideAddress(url)).toBe(opened);
});

test('other schemes are refused', () => {
  expect(() => outsideAddress('file:///etc/passwd')).toThrow('"file:"');
});
