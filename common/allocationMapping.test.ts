/*
 * Checks how allocation rules turn into one coverage figure, from a single group up to a month and
 * then several periods. Small builders make shares, rows, groups and accounts, and these go either
 * straight into the coverage functions or through `mappingRatio` for a whole month. The later
 * tables feed plain pairs of coverage and payment to `blend`, and months or days to
 * `summarizeParts`. Null and 0 are kept apart throughout: null means that the figure can't be
 * told.
 */
import { describe, expect, test } from 'vitest';
import {
  blend,
  calcCoverageAMapping,
  calcCoverageGMapping,
  initGroupMappingMem,
  mappingRatio,
} from './allocationMapping.ts';
import { summarizeParts, type GroupMapping } from './allocationMapping.ts';

const to = (coverage: number, unitId = 'u', unitName = '/A') => [{ unitId, coverage, unitName }];
const row = (coverage: number, exist = true) => ({ exist, coverage, unitMappingList: to(coverage) });
const group = (part: Partial<GroupMapping>): GroupMapping => ({ groupKey: 'g', exist: true, ...part });
/**
 * Three rows exist and give (1 + 0.5 + 0) / 3 = 0.5; the fourth is not in the month, so its full
 * share must not raise the mean.
 */
const byRows = group({ groupRowMappingList: [row(1), row(0.5), row(0), row(1, false)] });
const account = (groupMappingList: GroupMapping[], part = {}) => ({
  accountId: 'a',
  accountName: '',
  accountType: 'AWS',
  groupBy: 'service',
  groupMappingList,
  ...part,
});
/**
 * Without an id no scope is passed at all, so the whole month is measured instead of one cost
 * centre.
 */
const ratio = (accounts: ReturnType<typeof account>[], id?: string, name?: string, below?: string[]) =>
  mappingRatio({ accountMappingList: accounts }, id === undefined ? undefined : { id, name, below });

describe('how much the rules cover', () => {
  test.each([
    {
      case: 'a group given away as a whole',
      of: group({ unitMappingList: to(0.6), groupRowMappingList: [row(1)] }),
      is: 0.6,
    },
    { case: 'rows that exist count alike', of: byRows, is: 0.5 },
    { case: 'a group that is gone', of: group({ exist: false, unitMappingList: to(1) }), is: 0 },
  ])('$case: $is', ({ of, is }) => expect(calcCoverageGMapping(of)).toBe(is));

  // Four values count here: 1 for the group given away as a whole, then 1, 0.5 and 0 for the rows,
  // so 2.5 / 4 = 0.625. Averaging the two groups would give 0.75.
  test('an account counts its rows, and only rules that are in force', () => {
    const mapped = account([group({ unitMappingList: to(1) }), byRows]);
    expect(calcCoverageAMapping(initGroupMappingMem(mapped))).toBe(0.625);
    // The rules are read from `groupMappingMem`, which the bare account lacks, so nothing is in
    // force until `initGroupMappingMem` has filled it.
    expect(calcCoverageAMapping(mapped)).toBe(0);
  });

  // `/AB` begins with the letters of `/A` but lies beside it, while `/A/B` lies below. For `u`
  // with its name the groups give 0.6 and 1, a mean of 0.8; for `u` by id alone they give 0.6 and
  // 0.
  const divided = account([
    group({ unitMappingList: [...to(0.6, 'u', '/A'), ...to(0.4, 'v', '/AB')] }),
    group({ unitMappingList: to(1, 'w', '/A/B') }),
  ]);
  test.each([
    { case: 'a cost centre without its name', ratio: ratio([divided], 'u'), is: 0.3 },
    { case: 'with those below, not with /AB', ratio: ratio([divided], 'u', '/A'), is: 0.8 },
    { case: 'a name that ends in "/"', ratio: ratio([divided], 'x', '/A/'), is: 0.5 },
    { case: 'under names of an earlier time', ratio: ratio([divided], 'u', '/New', ['w']), is: 0.8 },
    {
      case: 'accounts without anything to divide stay out',
      ratio: ratio([
        divided,
        account([group({ exist: false })]),
        account([], { isResourceMapping: true, exist: false }),
      ]),
      is: 1,
    },
    { case: 'a month to come', ratio: ratio([account([group({ exist: false, unitMappingList: to(1) })])]), is: null },
    {
      case: 'accounts without a rule for it stay out',
      ratio: ratio([divided, account([byRows])], 'v', '/AB'),
      is: 0.2,
    },
    {
      case: 'by resource, whatever the costs',
      ratio: ratio([account([], { isResourceMapping: true, coverage: 0.9 }), account([byRows])]),
      is: 0.7,
    },
    {
      case: 'nobody knows a part of resources',
      ratio: ratio([account([], { isResourceMapping: true, coverage: 0.9 })], 'u'),
      is: null,
    },
  ])('$case: $is', ({ ratio: found, is }) =>
    is === null ? expect(found).toBeNull() : expect(found).toBeCloseTo(is, 9),
  );
});

// Payments are what was allocated, so each is divided by its coverage to get the cost before: 50 /
// 0.5 + 100 / 1 = 200, and 150 / 200 = 0.75. Zero coverage makes that division impossible, hence
// null, unless all payments and coverages are 0.
test.each([
  {
    case: 'by what it cost before',
    points: [
      [0.5, 50],
      [1, 100],
    ],
    is: 0.75,
  },
  {
    case: 'costs without coverage',
    points: [
      [0, 10],
      [1, 10],
    ],
    is: null,
  },
  {
    case: 'nothing at all',
    points: [
      [0, 0],
      [0, 0],
    ],
    is: 0,
  },
  { case: 'coverage of nothing', points: [[1, 0]], is: null },
])('several periods together, $case: $is', ({ points, is }) => {
  expect(blend(points.map(([coverage, payment]) => ({ period: '', coverage: coverage!, payment: payment! })))).toBe(is);
});

test('days belong to their month', () => {
  const part = (month: string) => ({ month, coverage: 1, payment: 1 });
  // Days are cut to YYYY-MM, so both March days fall into one period, and the periods come out
  // oldest first whatever the order of the input.
  expect(summarizeParts(['2024-04', '2024-03-31', '2024-03-30'].map(part))).toEqual({
    coverage: 1,
    periods: [
      { period: '2024-03', coverage: 1 },
      { period: '2024-04', coverage: 1 },
    ],
  });
});
