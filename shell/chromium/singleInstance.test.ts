import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { acquireSingleInstance } from './singleInstance.ts';

test('a damaged lock keeps nobody out, and still holds afterwards', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  writeFileSync(join(folder, 'lock.sqlite'), 'no database at all '.repeat(400));
  expect(acquireSingleInstance(folder, () => {})).toBe(true);
  expect(acquireSingleInstance(folder, () => {})).toBe(false);
});
