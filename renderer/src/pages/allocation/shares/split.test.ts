import { isFullyAllocated } from '#common/allocationMapping.ts';
import { describe, expect, test } from 'vitest';
import {
  evenParts,
  evenSplit,
  excessOf,
  fillFree,
  freeParts,
  initialSplit,
  moveCut,
  moveEnd,
  sharesOf,
  type Split,
  toggleUnit,
  typePart,
} from './split.ts';

const units = ['a', 'b', 'c', 'd'].map(id => ({ id }));
const share = (unitId: string, coverage: number) => ({ unitId, coverage });
const split = (parts: number[], free = false) => ({
  sel: units.slice(0, parts.length - (free ? 1 : 0)).map(({ id }) => id),
  parts,
  free,
});
const total = (parts: number[]) => Math.round(parts.reduce((sum, part) => sum + part, 0) * 10) / 10;

test.each([
  [2, [50, 50]],
  [3, [33.3, 33.3, 33.4]],
  [6, [16.7, 16.7, 16.7, 16.7, 16.7, 16.5]],
])('%i equal parts', (count, parts) => expect(evenParts(count)).toEqual(parts));

test.each([12, 14, 57, 90, 251])('none of %i equal parts is much larger than the others', count => {
  const parts = evenParts(count);
  expect(Math.max(...parts) - Math.min(...parts)).toBeLessThan(0.5);
  expect(Math.min(...parts)).toBeGreaterThan(0);
  expect(total(parts)).toBe(100);
});

test.each([
  { case: 'shares that leave a rest', shares: [share('a', 0.6), share('b', 0.3)], is: split([60, 30, 10], true) },
  { case: 'one cost centre alone', shares: [share('b', 1)], is: { sel: ['b', 'a'], parts: [50, 50], free: false } },
  { case: 'one cost centre with a part', shares: [share('a', 0.6)], is: split([60, 40], true) },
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

test.each<{ typed: string[]; from: Split; saved: number[]; excess?: number }>([
  { typed: ['80', '15', '5'], from: evenSplit(['a', 'b', 'c'], false), saved: [0.8, 0.15, 0.05] },
  { typed: ['80'], from: split([50, 50]), saved: [0.8, 0.2] },
  { typed: ['62,5%'], from: split([50, 50]), saved: [0.625, 0.375] },
  { typed: ['80', '15'], from: split([50, 50]), saved: [0.8, 0.15] },
  { typed: ['80', '30'], from: split([50, 50]), saved: [0.8, 0.3], excess: 10 },
  { typed: ['100'], from: split([50, 50]), saved: [1] },
  { typed: ['33.33', '33.33', '33.34'], from: split([50, 30, 20]), saved: [0.333, 0.333, 0.334] },
  { typed: ['33,333', '33.333'], from: split([50, 30, 20]), saved: [0.333, 0.333, 0.2] },
  { typed: ['33.3', '33.3', '33.3'], from: split([50, 30, 20]), saved: [0.333, 0.333, 0.333] },
  { typed: ['much', '-5'], from: split([60, 40]), saved: [0.6, 0.4] },
  { typed: ['50'], from: split([60, 30, 10], true), saved: [0.5, 0.3] },
])('typing $typed into $from.parts saves $saved', ({ typed, from, saved, excess = 0 }) => {
  const after = typed.reduce((now, text, index) => typePart(now, index, text), from);
  expect(sharesOf(after).map(({ coverage }) => coverage)).toEqual(saved);
  expect(excessOf(after)).toBe(excess);
  if (excess === 0) expect(total(after.parts)).toBe(100);
});

test.each([
  { case: 'equal ones', typed: Array.from({ length: 16 }, () => 6.25) },
  { case: 'those of a quarter', typed: [22.15, 18.35, 14.65, 12.25, 10.45, 8.75, 6.85, 4.55, 1.55, 0.45] },
])('typed shares of two decimals, $case, are each saved as near as one decimal comes', ({ typed }) => {
  const sel = typed.map((_, place) => `unit ${place}`);
  const first = typed.reduce((now, part, index) => typePart(now, index, String(part)), evenSplit(sel, false));
  // The second time, nothing is left of what was rounded before.
  const after = typePart(typePart(first, 1, '50'), 1, String(typed[1]));
  for (const { parts, free } of [first, after]) {
    expect({ free, total: total(parts) }).toEqual({ free: false, total: 100 });
    for (const [index, part] of parts.entries()) expect(Math.abs(part - typed[index]!)).toBeLessThan(0.1);
  }
});

test.each([
  { given: [share('c', 1)], is: [share('a', 0.45), share('b', 0.35), share('c', 0.2)] },
  { given: [share('a', 1)], is: [share('a', 0.65), share('b', 0.35)] },
  {
    given: [share('b', 0.333), share('c', 0.333), share('d', 0.334)],
    is: [share('a', 0.45), share('b', 0.417), share('c', 0.066), share('d', 0.067)],
  },
])('what is free of a row is divided as $given, and no more', ({ given, is }) =>
  expect(fillFree([share('a', 0.45), share('b', 0.35)], given)).toEqual(is),
);

test('what one cost centre bears goes to others, and what the rest bear stays to the last decimal', () => {
  const thirds = [share('a', 0.3333), share('b', 0.3333), share('c', 0.3334)];
  expect(fillFree(thirds, [share('d', 1)], 'c')).toEqual([share('a', 0.3333), share('b', 0.3333), share('d', 0.3334)]);
});

test('thirds are saved with three decimals and count as everything', () => {
  const shares = sharesOf(evenSplit(['a', 'b', 'c'], false));
  expect(shares.map(({ coverage }) => coverage)).toEqual([0.333, 0.333, 0.334]);
  expect(isFullyAllocated(shares)).toBe(true);
  expect(toggleUnit(split([100]), 'a').sel).toEqual(['a']);
});

test.each([
  { free: 50, parts: [40, 10] },
  { free: 40, parts: [40] },
  // Whoever gives away more than what is unallocated takes it from the mounted one.
  { free: 30, parts: [30] },
  { free: 0, parts: [] },
])('of $free % that the chosen cost centres leave, a mounted one keeps its 40 %', ({ free, parts }) => {
  const given = free > 0 ? split([100 - free, free], true) : split([100]);
  expect(freeParts(given, [share('mounted', 0.4)]).map(({ part }) => part)).toEqual(parts);
});
