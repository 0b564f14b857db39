/*
 * Checks where the line of expected amounts begins, and when it borrows a posted amount to join
 * the posted line.
 */
import { expect, test } from 'vitest';
import { forecastLine } from './forecastLine.ts';

type Point = [posted: number | null, expected: number | null];

// After 3 and 4 the line starts at the posted 4, since the first purely expected day comes later.
// Where that last posted day has an expected 9 too, the 9 wins. A posted day behind the expected
// one leaves no point to start from, so nothing is borrowed.
test.each<{ case: string; points: Point[]; line: (number | null)[] }>([
  {
    case: 'after a posted day',
    points: [
      [3, null],
      [4, null],
      [null, 5],
    ],
    line: [null, 4, 5],
  },
  {
    case: 'over a day that has neither',
    points: [
      [4, null],
      [null, null],
      [null, 5],
    ],
    line: [4, null, 5],
  },
  {
    case: 'in a month that is under way',
    points: [
      [3, null],
      [4, 9],
      [null, 8],
    ],
    line: [null, 9, 8],
  },
  {
    case: 'where a day is missing in between',
    points: [
      [3, null],
      [null, 5],
      [4, null],
    ],
    line: [null, 5, null],
  },
  {
    case: 'without anything posted',
    points: [
      [null, 5],
      [null, 6],
    ],
    line: [5, 6],
  },
])('the forecast $case', ({ points, line }) => {
  const { dataKey } = forecastLine(
    points,
    ([posted]) => posted,
    ([, expected]) => expected,
  );
  // `dataKey` recognises the starting point by identity, so it must be given the same point
  // objects that the line was made from.
  expect(points.map(dataKey)).toEqual(line);
});
