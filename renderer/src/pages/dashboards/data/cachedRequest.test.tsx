import { beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import { cachedRequest } from './cachedRequest.ts';

beforeEach(() => {
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

test('a request is shared for 20 seconds from its start, a failed one only while it runs', async () => {
  const start = vi.fn(async () => 'bills');
  await Promise.all([cachedRequest('one', start), cachedRequest('one', start)]);
  vi.advanceTimersByTime(19_999);
  await cachedRequest('one', start);
  expect(start).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  await cachedRequest('one', start);
  expect(start).toHaveBeenCalledTimes(2);

  const fail = vi.fn(async () => {
    throw new Error('No connection');
  });
  const both = await Promise.allSettled([cachedRequest('two', fail), cachedRequest('two', fail)]);
  expect(both.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(fail).toHaveBeenCalledTimes(1);
  expect(await cachedRequest('two', start)).toBe('bills');
});

test('nobody gets the bills that were read for the user before', async () => {
  await cachedRequest('bills', async () => 'of the first');
  queryClient.clear();
  expect(await cachedRequest('bills', async () => 'of the second')).toBe('of the second');
});
