import { expect, test } from 'vitest';
import { redact } from './redact.ts';

const jwt = `eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxIn0.${'s'.repeat(43)}`;
const twoPart = `eyJ2IjoxfQ.${'a'.repeat(40)}`;

test.each([
  ['{"dbPassword": "a \\"b\\" c", "totalTokens": 120}', '{"dbPassword": "[redacted]", "totalTokens": 120}'],
  [
    '{"data": {"token": "abc"}, "credentials": {"a": 1}}',
    '{"data": {"token": "[redacted]"}, "credentials": "[redacted]"}',
  ],
  ['{"ak":"LTXX","sk":"zz"}', '{"ak":"[redacted]","sk":"[redacted]"}'],
  ['GET /x?api_key=abcd1234&page=2', 'GET /x?api_key=[redacted]&page=2'],
  ['level: info token=abcd', 'level: info token=[redacted]'],
  ['max_tokens=4096 pass=abc', 'max_tokens=4096 pass=abc'],
  ["password: 'two words, and more' user: 'x'", "password: '[redacted]' user: 'x'"],
  ['secret="it\'s long", next', 'secret="[redacted]", next'],
  ["token: 'cut off here\nnext line", "token: '[redacted]\nnext line"],
  ['token: Bearer abc.def next', 'token: [redacted] next'],
  ["{ 'x-api-key': 'k-1234' }", "{ 'x-api-key': '[redacted]' }"],
  ['Invalid token:\n    at parse (file.ts:3)', 'Invalid token:\n    at parse (file.ts:3)'],
  ["headers: { Authorization: 'Bearer x~y/z=' }", "headers: { Authorization: 'Bearer [redacted]' }"],
  [`session ${jwt}, old ${twoPart}`, 'session [redacted], old [redacted]'],
  ['postgres://tesvo:p4ss:w@db:5432/qan', 'postgres://tesvo:[redacted]@db:5432/qan'],
  ['redis://:hidden@cache', 'redis://:[redacted]@cache'],
  ['key AKIAABCDEFGHIJKLMNOP and LTAI4Fabcdefghijkl', 'key [redacted] and [redacted]'],
  ['https://oss/x?Signature=a%2Fb&Expires=1, then', 'https://oss/x?Signature=[redacted], then'],
  ['3 tokens left: none of the passengers', '3 tokens left: none of the passengers'],
])('%s', (text, masked) => {
  expect(redact(text)).toBe(masked);
  expect(redact(masked)).toBe(masked);
});

test('an unbroken line of 200,000 characters takes milliseconds', () => {
  const patterns = [
    'a',
    'a.',
    'token-',
    'eyJ-',
    'eyJ.',
    '"token":',
    'token=',
    '://a',
    'pass: "',
    "secret='x",
    'Bearer ',
    '"ak":"',
  ];
  const started = performance.now();
  for (const pattern of patterns) redact(pattern.repeat(200_000 / pattern.length));
  expect((performance.now() - started) / patterns.length).toBeLessThan(150);
});
