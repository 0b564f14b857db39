import { isFullyAllocated } from '#common/allocationMapping.ts';
import { describe, expect, test } from 'vitest';
import { evenParts, evenSplit, initialSplit, moveCut, moveEnd, sharesOf, toggleUnit, typePart } from './split.ts';

const units = ['a', 'b', 'c', 'd'].map(id => ({ id }));
const share = (unitId: string, coverage: number) => ({ unitId, coverage });
const split = (parts: number[], free = false) => ({
  sel: units.slice(0, parts.length - (free ? 1 : 0)).map(({ id }) => id),
  parts,
  free,
});

test.each([
  [2, [50, 50]],
  [3, [33.3, 33.3, 33.4]],
  [6, [16.7, 16.7, 16.7, 16.7, 16.7, 16.5]],
])('%i equal parts', (count, parts) => expect(evenParts(count)).toEqual(parts));

test.each([
  { case: 'shares that leave a rest', shares: [share('a', 0.6), share('b', 0.3)], is: split([60, 30, 10], true) },
  { case: 'one cost centre alone', shares: [share('b', 1)], is: { sel: ['b', 'a'], parts: [50, 50], free: false } },
  {
    case: 'thirds of two decimals',
    shares: [share('a', 0.3333), share('b', 0.3333), share('c', 0.3334)],
    is: split([33.3, 33.3, 33.4]),
  },
  { case: 'nothing', shares: [], is: split([50, 50]) },
])('the editor begins with $case', ({ shares, is }) => expect(initialSplit(units, shares)).toEqual(is));

describe('handles', () => {
  test.each([
    {
      case: 'a cut moves its two neighbours alone',
      from: split([50, 30, 20]),
      move: moveCut(split([50, 30, 20]), 0, 60),
      is: [60, 20, 20],
    },
    {
      case: 'a cut stops short of the next',
      from: split([50, 30, 20]),
      move: moveCut(split([50, 30, 20]), 0, 95),
      is: [79, 1, 20],
    },
    {
      case: 'a cut without room stays',
      from: split([99.8, 0.1, 0.1]),
      move: moveCut(split([99.8, 0.1, 0.1]), 1, 50),
      is: [99.8, 0.1, 0.1],
    },
    { case: 'the end leaves a rest', from: split([60, 40]), move: moveEnd(split([60, 40]), 90), is: [60, 30, 10] },
    {
      case: 'the end takes the rest back',
      from: split([60, 30, 10], true),
      move: moveEnd(split([60, 30, 10], true), 100),
      is: [60, 40],
    },
    {
      case: 'an end without room stays',
      from: split([99.9, 0.1]),
      move: moveEnd(split([99.9, 0.1]), 50),
      is: [99.9, 0.1],
    },
  ])('$case', ({ move, is }) => {
    expect(move.parts).toEqual(is);
    expect(move.free).toBe(is.length > move.sel.length);
  });
});

test.each([
  { typed: '80', index: 0, from: split([50, 50]), is: [80, 20] },
  { typed: '100', index: 0, from: split([50, 50]), is: [99.9, 0.1] },
  { typed: '62,5%', index: 0, from: split([50, 50]), is: [62.5, 37.5] },
  { typed: 'much', index: 0, from: split([50, 50]), is: [0.1, 99.9] },
  { typed: '5', index: 2, from: split([60, 30, 10], true), is: [60, 35, 5] },
  { typed: '80', index: 0, from: split([33.3, 33.3, 33.4]), is: [80, 19.9, 0.1] },
])('typing $typed into part $index of $from.parts gives $is', ({ typed, index, from, is }) => {
  expect(typePart(from, index, typed).parts).toEqual(is);
});

test('parts that are typed one after another are saved as they were typed', () => {
  const typed = ['70', '15', '10', '5'].reduce(
    (now, text, index) => typePart(now, index, text),
    split([25, 25, 25, 25]),
  );
  expect(sharesOf(typed).map(({ coverage }) => coverage)).toEqual([0.7, 0.15, 0.1, 0.05]);
});

test('thirds are saved with three decimals and count as everything', () => {
  const shares = sharesOf(evenSplit(['a', 'b', 'c'], false));
  expect(shares.map(({ coverage }) => coverage)).toEqual([0.333, 0.333, 0.334]);
  expect(isFullyAllocated(shares)).toBe(true);
  expect(toggleUnit(split([100]), 'a').sel).toEqual(['a']);
});
