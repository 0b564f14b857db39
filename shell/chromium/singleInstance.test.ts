import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { acquireSingleInstance } from './singleInstance.ts';

test.each([
  { damage: 'a lock that is no database', name: 'lock.sqlite' },
  { damage: 'a folder where the mark belongs', name: 'second/folder' },
  { damage: 'a file where the folder belongs', name: '' },
])('$damage keeps nobody out, and the lock holds afterwards', ({ name }) => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  if (!name) rmSync(folder, { recursive: true });
  if (name.endsWith('/folder')) mkdirSync(join(folder, name), { recursive: true });
  else writeFileSync(join(folder, name), 'no database at all '.repeat(400));
  expect(acquireSingleInstance(folder, () => {})).toBe(true);
  // Even a mark that can't be left takes the lock from nobody.
  rmSync(join(folder, 'second'));
  mkdirSync(join(folder, 'second'));
  expect(acquireSingleInstance(folder, () => {})).toBe(false);
});
