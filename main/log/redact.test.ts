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
  ['postgres://tesvo:p@ss/wo:rd@db:5432/qan', 'postgres://tesvo:[redacted]@db:5432/qan'],
  ['GET http://127.0.0.1:5173/@vite/client', 'GET http://127.0.0.1:5173/@vite/client'],
  ['https://chat.test/send?key=0f-1&x=2', 'https://chat.test/send?key=[redacted]&x=2'],
  ['https://chat.test/services/T01/B02/XyZ failed', 'https://chat.test/services/[redacted] failed'],
  ['https://chat.test/triggers/T01/23/0f1e failed', 'https://chat.test/triggers/[redacted] failed'],
  ['https://chat.test/bot/v2/hook/0f1e2d3c-4b5a', 'https://chat.test/bot/v2/hook/[redacted]'],
  [
    String.raw`{"body":"{\"password\":\"a \\\" b\",\"size\":3}"}`,
    String.raw`{"body":"{\"password\":\"[redacted]\",\"size\":3}"}`,
  ],
  ['Authorization: Basic bWFyYTpoaQ==', 'Authorization: Basic [redacted]'],
  ["{ 'proxy-authorization': 'Basic bWFyYTpoaQ==' }", "{ 'proxy-authorization': 'Basic [redacted]' }"],
  ["['authorization', 'Basic bWFy', 'accept', '*/*']", "['authorization', 'Basic [redacted]', 'accept', '*/*']"],
  ['Set-Cookie: sid=1f; Path=/\nnext', 'Set-Cookie: [redacted]\nnext'],
  ["'set-cookie': [ 'sid=1f', 'b=2' ], x: 1", "'set-cookie': [redacted], x: 1"],
  ['{"Cookie":"sid=1f; b=2","x":1}', '{"Cookie":"[redacted]","x":1}'],
  ['AccountName=a;AccountKey=Zm9v/+==;Suffix=b', 'AccountName=a;AccountKey=[redacted];Suffix=b'],
  ['https://blob.test/x?sv=1&sig=a%2Fb&se=2', 'https://blob.test/x?sv=1&sig=[redacted]&se=2'],
  ['Server=db;Uid=sa;Pwd=abc;', 'Server=db;Uid=sa;Pwd=[redacted];'],
  ['PWD=/home/mara design=flat', 'PWD=/home/mara design=flat'],
  ['used sk-proj-0123456789abcdef, task-0123456789abcdefgh', 'used [redacted], task-0123456789abcdefgh'],
  [`keys ghp_${'a'.repeat(36)} AIza${'b'.repeat(35)} AKID${'c'.repeat(32)}`, 'keys [redacted] [redacted] [redacted]'],
  [
    `x\n-----BEGIN RSA PRIVATE KEY-----\nMIIE${'a'.repeat(60)}\nabc=\n-----END RSA PRIVATE KEY-----\ny`,
    'x\n-----BEGIN RSA PRIVATE KEY-----[redacted]-----END RSA PRIVATE KEY-----\ny',
  ],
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
    '\\"token\\":\\"',
    'authorization: ',
    'cookie: a',
    'pwd=',
    '-----BEGIN PRIVATE KEY-----',
    `${'a'.repeat(64)} `,
  ];
  const started = performance.now();
  for (const pattern of patterns) redact(pattern.repeat(200_000 / pattern.length));
  expect((performance.now() - started) / patterns.length).toBeLessThan(150);
});
