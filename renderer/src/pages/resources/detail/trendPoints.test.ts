/*
 * Checks how values, times and series become the texts and lines of a chart, on plain data without
 * rendering.
 */
import { expect, test } from 'vitest';
import { compactNum, mergedLine, parallelLines, timeLabel } from './trendPoints.ts';

test.each([
  [1500, 500, '1.5k'],
  [2_000_000, 1e6, '2M'],
  [-2250, 750, '-2.25k'],
  [12, 4, '12'],
  [0.003, 0.001, '0.003'],
])('%s stands on an axis in steps of %s as %s', (value, step, text) => expect(compactNum(value, step)).toBe(text));

test('a moment is named by day and time, a day by itself', () => {
  // The first text is long enough to be cut to its characters 5 to 15; the second has 10
  // characters, fewer than 16, and is left alone.
  expect(timeLabel('2025-03-07T09:05:00Z')).toBe('03-07 09:05');
  expect(timeLabel('2025-03-07')).toBe('2025-03-07');
});

/**
 * The times are out of order and T2 is in both series, so sorting and the clash are covered at
 * once.
 */
const set = {
  metricsList: [
    { timestamps: ['T2', 'T1'], values: [2, 1] },
    { timestamps: ['T3', 'T2'], values: [3, 20] },
  ],
};

test('series become one line in the order of time, or a line each', () => {
  // At T2 the 20 of the second series replaces the 2 of the first.
  expect(mergedLine(set, 'CPU')).toEqual({
    timestamps: ['T1', 'T2', 'T3'],
    series: [{ name: 'CPU', data: [1, 20, 3] }],
  });
  // Both lines keep their own value at T2 and have undefined where only the other was measured.
  expect(parallelLines(set, index => `line ${index}`)).toEqual({
    timestamps: ['T1', 'T2', 'T3'],
    series: [
      { name: 'line 0', data: [1, 2, undefined] },
      { name: 'line 1', data: [undefined, 20, 3] },
    ],
  });
});
