/*
 * Closes two files to writing, one inside the user data and one reached through a link, and
 * compares their modes after access is restored.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { restoreAccess } from './restoreAccess.ts';

test.skipIf(process.platform === 'win32')('files closed to their user open again, but not what a link leads to', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-access-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [own, foreign] = [join(folder, 'data', 'agent', 'providers.dat'), join(folder, 'sign-in.json')];
  mkdirSync(join(folder, 'data', 'agent'), { recursive: true });
  for (const file of [own, foreign]) {
    writeFileSync(file, '');
    chmodSync(file, 0o400);
  }
  // `statSync` and `chmodSync` follow links, so walking into this entry would change the file
  // outside.
  symlinkSync(foreign, join(folder, 'data', 'agent', 'auth.json'));
  restoreAccess(join(folder, 'data'));
  // The own file gains the missing write bit, 0o400 | 0o600 = 0o600.
  expect([own, foreign].map(file => statSync(file).mode & 0o777)).toEqual([0o600, 0o400]);
});
