/*
 * Checks as text, without drawing, that bars get a value range which takes in zero, that too small
 * a range is widened, and that other charts stay as they are.
 */
import { expect, test } from 'vitest';
import { barsFromZero } from './barsFromZero.ts';

/**
 * A case's `add` is put behind the whole chart, so a y-axis that is to receive its range has to be
 * the last line.
 */
const chart = (...lines: string[]) => ['xychart-beta', 'x-axis [Oct, Nov]', ...lines].join('\n');

test.each([
  { case: 'bars', is: 'from zero', lines: ['bar [980, 1020.5]'], add: '\ny-axis 0 --> 1020.5' },
  {
    case: 'bars below a line',
    is: 'from zero',
    lines: ['bar [9, 8]', 'line "Budget" [12, 12]'],
    add: '\ny-axis 0 --> 12',
  },
  { case: 'bars with a title', is: 'from zero', lines: ['bar [-5, 8]', 'y-axis "USD"'], add: ' -5 --> 8' },
  { case: 'bars with a range', is: 'as it was', lines: ['y-axis "USD" 900 --> 1100', 'bar [980, 1020]'], add: '' },
  { case: 'a line alone', is: 'as it was', lines: ['line [980, 1020]'], add: '' },
])('a chart of $case is drawn $is', ({ lines, add }) => {
  expect(barsFromZero(chart(...lines))).toBe(chart(...lines) + add);
});

test('no value lies beyond the range in which it is drawn', () => {
  const drawn = barsFromZero(chart('y-axis "USD" 0 --> 1000', 'bar [980, 1020.5]', 'line [-3, 7]'));
  // The bars raise the end to 1020.5, and the line lowers the start to -3.
  expect(drawn).toBe(chart('y-axis "USD" -3 --> 1020.5', 'bar [980, 1020.5]', 'line [-3, 7]'));
});
