import { beforeEach, expect, test, vi } from 'vitest';
import { changeStored } from './changeStored.ts';
import { unstored } from './unstored.ts';

let record: Record<string, string>;
const read = async () => record;
const write = vi.fn(async (request: Record<string, string>) => void (record = request));
const change = (own: Record<string, string>) =>
  changeStored(['record'], read, stored => ({ ...stored, ...own }), write);

beforeEach(() => {
  write.mockClear();
  record = { name: 'Shop', group: 'service' };
});

test('of two people who write a record at the same moment neither loses their change', async () => {
  const theirs = { ...record, group: 'region' };
  await change({ name: 'Web shop' });
  record = theirs;
  await vi.waitFor(() => expect(record).toEqual({ name: 'Web shop', group: 'region' }));
});

test('who changes their mind at once, or leaves, is not answered by their own first change', async () => {
  await change({ name: 'Web shop' });
  await change({ name: 'Shop' });
  for (const { store } of unstored) await store();
  expect([record['name'], write.mock.calls.length, unstored.size]).toEqual(['Shop', 2, 0]);
});
