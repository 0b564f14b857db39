import { expect, test } from 'vitest';
import { bucketPolicy } from './bucketPolicies.ts';
import { fileNameFromKey } from './fileNameFromKey.ts';
import { formatBytes } from './formatBytes.ts';

test('a size reads as people write it, and what is none stays', () => {
  const sizes = [0, 1023, 1024, '1536', 1024 ** 2 - 1, 1024 ** 2, 3 * 1024 ** 3, 2 * 1024 ** 4, 'abc', null, undefined];
  expect(sizes.map(formatBytes)).toEqual([
    '0 B',
    '1023 B',
    '1.0 KB',
    '1.5 KB',
    '1024.0 KB',
    '1.0 MB',
    '3.0 GB',
    '2048.0 GB',
    'abc',
    '0 B',
    '—',
  ]);
});

test('a file is named after the last part of its key', () => {
  expect(['exports/a1/2024-05.csv', 'exports/a1/', '/', ''].map(fileNameFromKey)).toEqual([
    '2024-05.csv',
    'a1',
    'bill-export-file',
    'bill-export-file',
  ]);
});

test('a policy names the bucket and region as they are typed, and keeps what nobody has entered', () => {
  expect(bucketPolicy('TencentCloud', " a$'b ", '')).toContain("qcs::cos:<region>:uid/<uid>:a$'b/*");
  expect(bucketPolicy('Volcengine', '', 'cn')).toContain('trn:tos:cn:*:{bucket}/*');
  expect(bucketPolicy('Linode', 'a', 'b')).toBeUndefined();
});
