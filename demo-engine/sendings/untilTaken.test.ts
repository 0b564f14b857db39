/*
 * Counts, under fake timers, how often `untilTaken` calls a `send` that fails each time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { conflict } from '../router.ts';
import { untilTaken } from './untilTaken.ts';

afterEach(() => void vi.useRealTimers());

test.each([
  { fault: new Error('No network'), attempts: 5 },
  { fault: conflict('This channel is switched off'), attempts: 1 },
])('"$fault.message" leads to $attempts attempts within a day', async ({ fault, attempts }) => {
  vi.useFakeTimers();
  const send = vi.fn(() => Promise.reject(fault));
  await untilTaken('Report', send);
  expect(send).toHaveBeenCalledOnce();
  // Retries come 1, 5, 21 and 85 minutes after the first attempt, so a day outlasts them.
  await vi.advanceTimersByTimeAsync(24 * 3_600_000);
  expect(send).toHaveBeenCalledTimes(attempts);
});
