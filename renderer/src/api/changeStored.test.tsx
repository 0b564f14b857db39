import { expect, test } from 'vitest';
import { changeStored } from './changeStored.ts';

test('each change is put into the record as it is stored by then', async () => {
  let record: Record<string, string> = { name: 'Shop', group: 'service' };
  const read = async () => record;
  const write = async (request: Record<string, string>) => void (record = request);
  const change = (own: Record<string, string>) =>
    changeStored(['record'], read, stored => ({ ...stored, ...own }), write);
  await Promise.all([change({ name: 'Web shop' }), change({ group: 'region' })]);
  expect(record).toEqual({ name: 'Web shop', group: 'region' });
  await change({ name: 'Shop' });
  expect(record).toEqual({ name: 'Shop', group: 'region' });
});
