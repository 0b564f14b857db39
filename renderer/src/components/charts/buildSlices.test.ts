import { expect, test } from 'vitest';
import { buildSlices } from './buildSlices.ts';
import { shortCaption } from './shortCaption.ts';

const parts = (count: number) => Array.from({ length: count }, (_, index) => ({ name: `p${index}`, value: index + 1 }));

test('parts fold only when that saves more than one', () => {
  expect(buildSlices(parts(12), 'Others')).toHaveLength(12);
  const folded = buildSlices(parts(13), 'Others');
  expect(folded).toHaveLength(12);
  expect(folded.at(-1)).toEqual({ name: 'Others', value: 3, isOther: true });
  expect(buildSlices(parts(7), 'Others', 5)).toHaveLength(6);
});

test('one known past amount is enough for the folded part to have one', () => {
  const data = parts(7).map(part => (part.name === 'p0' ? { ...part, prev: 0 } : part));
  expect(buildSlices(data, 'Others', 5).at(-1)).toMatchObject({ prev: 0 });
});

test.each([
  { caption: '2024-01-01 ~ 2024-03-31', short: '2024\n01/01–03/31' },
  { caption: '2023-12-01 ~ 2024-01-31', short: '2023-12-01\n– 2024-01-31' },
  { caption: '2024-01 ~ 2024-03', short: '2024-01\n– 2024-03' },
  { caption: 'Payment', short: 'Payment' },
])('$caption in a small ring', ({ caption, short }) => {
  expect(shortCaption(caption)).toBe(short);
});
