import * as fs from 'node:fs';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import * as promises from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { move, writeFileSafely } from './files.ts';

vi.mock('node:fs', async original => {
  const real = await original<typeof fs>();
  return { ...real, renameSync: vi.fn(real.renameSync) };
});
vi.mock('node:fs/promises', async original => {
  const real = await original<typeof promises>();
  return { ...real, rename: vi.fn(real.rename) };
});

let folder: string;
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'tesvo-files-'))));
afterEach(() => rmSync(folder, { recursive: true }));

const failure = (code: string) => Object.assign(new Error(`${code}: not permitted`), { code });

test.skipIf(process.platform === 'win32')('what is written is for the user alone, folders included', () => {
  writeFileSafely(join(folder, 'agent', 'prefs.json'), '{}');
  const modes = ['agent', 'agent/prefs.json'].map(path => fs.statSync(join(folder, path)).mode & 0o777);
  expect(modes).toEqual([0o700, 0o600]);
});

test('a file that a virus scanner is reading is replaced a moment later', async () => {
  const file = join(folder, 'lifecycle.json');
  writeFileSafely(file, 'old');
  vi.mocked(fs.renameSync).mockImplementationOnce(() => {
    throw failure('EPERM');
  });
  writeFileSafely(file, 'new');
  expect(readFileSync(file, 'utf8')).toBe('new');

  vi.mocked(promises.rename).mockRejectedValueOnce(failure('EBUSY'));
  await move(file, join(folder, 'moved.json'));
  expect(readdirSync(folder)).toEqual(['moved.json']);
});

test('a file that stays locked fails the write and keeps its content', () => {
  const file = join(folder, 'lifecycle.json');
  writeFileSafely(file, 'old');
  vi.mocked(fs.renameSync).mockImplementation(() => {
    throw failure('EBUSY');
  });
  expect(() => writeFileSafely(file, 'new')).toThrow('EBUSY');
  expect(readdirSync(folder)).toEqual(['lifecycle.json']);
  expect(readFileSync(file, 'utf8')).toBe('old');
});
