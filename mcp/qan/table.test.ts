/*
 * Checks the tables of tableOf against a clock that stands in December 2026, so that November is
 * over and December still open. The cases cover the columns, the difference between no bill and 0,
 * and how rows beyond the largest are merged.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tableOf } from './table.ts';

// Months count from 0 here, so 11 is December. Without the fixed clock the expected columns would
// disappear once that month is over.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) }));
afterEach(() => void vi.useRealTimers());

const november = { name: 'EC2', period: '2026-11', curr: 5 };
const december = { name: 'EC2', period: '2026-12', curr: 2, est: 6 };

test.each([
  { case: 'a month beside the one before', periods: ['2026-10', '2026-11'], row: { '2026-10': null, '2026-11': 5 } },
  {
    case: 'a month that isn’t over, with what it will come to',
    periods: ['2026-11', '2026-12'],
    row: { '2026-11': 5, '2026-12': 2, '2026-12 expected': 6 },
  },
  {
    case: 'several, with their sum, in which the one before them isn’t',
    periods: ['2026-10', '2026-11', '2026-12'],
    row: {
      '2026-10': null,
      '2026-11': 5,
      '2026-12': 2,
      '2026-12 expected': 6,
      '2026-11 to 2026-12': 7,
      '2026-11 to 2026-12 expected': 11,
    },
  },
])('$case', ({ periods, row }) => {
  const table = tableOf(periods, true);
  // Pairs each cell with the label of its column, so a cell that slips to another column fails the
  // test.
  expect(
    Object.fromEntries(table.rows([november, december], 1)['EC2']!.map((cell, index) => [table.columns[index], cell])),
  ).toEqual(row);
});

test('what has no bill isn’t told as 0, and without an estimate nothing is expected of a month to come', () => {
  const table = tableOf(['2026-11', '2027-01'], true);
  const toCome = { ...december, period: '2027-01', curr: undefined };
  expect(table.row([{ ...november, curr: undefined }, toCome])).toEqual([null, null, 6]);
  // An estimate of 0 is falsy and falls back to curr, which is undefined here: null, not 0.
  expect(table.row([november, { ...toCome, est: 0 }])).toEqual([5, null, null]);
});

test('the largest are listed, be it of the time before, and the others in one', () => {
  const facts = ['a', 'b', 'c', 'd'].map((name, index) => ({ name, period: '2026-11', curr: index }));
  const ended = { name: 'ended', period: '2026-10', curr: 9 };
  const rows = tableOf(['2026-10', '2026-11'], true).rows([...facts, ended], 2);
  // A row is as large as its largest cell, so 9 in October puts the ended one before d with 3. The
  // others are a, b and c: 0 + 1 + 2 = 3.
  expect(Object.entries(rows)).toEqual([
    ['ended', [9, null]],
    ['d', [null, 3]],
    ['3 others', [null, 3]],
  ]);
});
