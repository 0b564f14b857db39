/*
 * Checks when a donut's smallest parts are folded into one slice, and which amounts that slice
 * then carries.
 */
import { expect, test } from 'vitest';
import { buildSlices } from './buildSlices.ts';

const parts = (count: number) => Array.from({ length: count }, (_, index) => ({ name: `p${index}`, value: index + 1 }));

test('parts fold only when that saves more than one', () => {
  expect(buildSlices(parts(12), 'Others')).toHaveLength(12);
  const folded = buildSlices(parts(13), 'Others');
  expect(folded).toHaveLength(12);
  // The values run from 1 to 13; the eleven largest stay, and the remaining 1 and 2 add up to 3.
  expect(folded.at(-1)).toEqual({ name: 'Others', value: 3, isOther: true });
});

test('one known past amount is enough for the folded part to have one', () => {
  // The part p0 has the smallest value, so it is among the folded ones; its 0 has to count as a
  // known amount, not as a missing one.
  const data = parts(14).map(part => (part.name === 'p0' ? { ...part, prev: 0 } : part));
  expect(buildSlices(data, 'Others').at(-1)).toMatchObject({ prev: 0 });
});
