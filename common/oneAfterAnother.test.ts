/*
 * Checks, by the order in which works write to one shared list, that works of one key take turns
 * even past a failure while another key's work goes ahead.
 */
import { expect, test } from 'vitest';
import { oneAfterAnother } from './oneAfterAnother.ts';

test('a work waits for the one before it, even a failed one, but not for those of other keys', async () => {
  const inOrder = oneAfterAnother();
  const told: string[] = [];
  // The timer fires after pending promise steps, so a work that didn't wait would write before
  // "slow ends".
  const slow = async () => {
    told.push('slow begins');
    await new Promise(resolve => setTimeout(resolve));
    told.push('slow ends');
    throw new Error('busy');
  };
  const works = [
    inOrder(slow, 'a'),
    inOrder(() => told.push('second'), 'a'),
    inOrder(() => told.push('third'), 'a'),
    inOrder(() => told.push('other'), 'b'),
  ];
  const ends = await Promise.allSettled(works);
  expect(ends.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled', 'fulfilled']);
  expect(told).toEqual(['slow begins', 'other', 'slow ends', 'second', 'third']);
});
