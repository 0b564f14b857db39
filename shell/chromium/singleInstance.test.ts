/*
 * Asks twice for the same folder within one process: the first call, which array order runs first,
 * gets the lock, and the second is refused.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { acquireSingleInstance } from './singleInstance.ts';

test('one process at a time has the folder', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  expect([acquireSingleInstance(folder, () => {}), acquireSingleInstance(folder, () => {})]).toEqual([true, false]);
});
