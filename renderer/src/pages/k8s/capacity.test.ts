import { expect, test } from 'vitest';
import { formatCores, formatCoresPair, formatMem, formatMemPair } from './capacity.ts';
import { requestSplit } from './cards/requestSplit.ts';

const GIB = 1024 ** 3;

test('cores and memory read in the unit that suits them', () => {
  expect([4, 2.25, 3.96].map(formatCores)).toEqual(['4', '2.3', '4']);
  expect([5, 12.4, 1536].map(size => formatMem(size * GIB))).toEqual(['5.0 GiB', '12 GiB', '1.5 TiB']);
  expect([formatCoresPair(4, 4), formatCoresPair(3.5, 4)]).toEqual(['4', '3.5 / 4']);
  const pair = (allocated: number, capacity: number) => formatMemPair(allocated * GIB, capacity * GIB);
  expect([pair(8, 16), pair(16, 16), pair(512, 2048)]).toEqual(['8.0 / 16 GiB', '16 GiB', '0.5 / 2.0 TiB']);
});

test.each([
  { case: 'more reserved than there is', request: 12, usage: 4, is: [40, 60, 8, 0] },
  { case: 'more used than reserved', request: 5, usage: 6, is: [60, 0, 0, 5] },
  { case: 'more used than there is', request: 8, usage: 11, is: [110, 0, 0, 2] },
])('$case', ({ request, usage, is }) => {
  const { usedPercent, overPercent, over, spare } = requestSplit(10, request, usage)!;
  [usedPercent, overPercent, over, spare].forEach((figure, index) => expect(figure).toBeCloseTo(is[index]!));
});
