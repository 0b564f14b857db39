/*
 * Starts 30 works with room for 8, lets every second one fail and cancels the last ten while they
 * wait.
 */
import { expect, test } from 'vitest';
import { aFewAtATime } from './aFewAtATime.ts';

test('a few are asked at a time, a failure frees its place, and who has left asks nothing', async () => {
  const staying = new AbortController();
  const leaving = new AbortController();
  const asked: number[] = [];
  let running = 0;
  let most = 0;
  const inFew = aFewAtATime(8);
  const questions = Array.from({ length: 30 }, (_, index) =>
    inFew(
      async () => {
        asked.push(index);
        most = Math.max(most, ++running);
        await new Promise(resolve => setTimeout(resolve));
        running--;
        if (index % 2) throw new Error('busy');
      },
      index < 20 ? staying.signal : leaving.signal,
    ),
  );
  // Works 0 to 7 began inside the loop above, so 20 to 29 are still queued here and must never
  // reach `asked`.
  leaving.abort();
  await Promise.allSettled(questions);
  expect(most).toBe(8);
  // Also proves that waiting works begin in the order in which they came.
  expect(asked).toEqual(Array.from({ length: 20 }, (_, index) => index));
});
