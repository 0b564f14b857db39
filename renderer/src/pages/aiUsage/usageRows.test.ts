import { expect, test } from 'vitest';
import type { UsageBucket, UsageGroup } from '#common/billRecords.ts';
import { money } from '#common/billFixtures.ts';
import { accountCosts, isCounted, modelRows } from './modelRows.ts';
import { groupsByPoint, usageFigures, usageRows } from './usageRows.ts';

const tokens = (units: Record<string, number>) =>
  Object.entries(units).map(([unit, curr]) => ({ unit, curr, prev: 0, est: 0, attr: [] }));
const group = (key: string, cost: number, units: Record<string, number>, fields: Partial<UsageGroup> = {}) =>
  ({ groupKey: { key, desc: '' }, bill: money(cost), usageByUnit: tokens(units), ...fields }) as unknown as UsageGroup;
const bucket = (timestamp: string, ...byGroup: UsageGroup[]): UsageBucket => ({ timestamp, byGroup });

test('the days of a group are one row', () => {
  const day = (at: string) =>
    bucket(at, group('gpt', 1, { input_tokens: 300, input_cached_tokens: 200, output_tokens: 50 }));
  const rows = usageRows([day('2026-05-01'), day('2026-05-02')]);
  expect(rows).toHaveLength(1);
  expect(usageFigures(rows)).toMatchObject({ cost: 2, tokens: 1100, units: { input_tokens: 600 }, cacheRate: 40 });
});

test('the days of a partial month fall into their month; a model of two accounts is one row, and they stay two', () => {
  const account = (accountId: string, cost: number) =>
    ({ accountId, accountName: 'Shop', accountType: 'OpenAI', bill: money(cost), usageByUnit: [] }) as never;
  const days = [
    bucket('2026-05-30', group('gpt', 2, { input_tokens: 5 }, { byAccount: [account('a', 2)] })),
    bucket(
      '2026-05-31',
      group('gpt', 3, {}, { byAccount: [account('a', 1), account('b', 0.005)] }),
      group('idle', 0, {}),
    ),
  ];
  const may = { axis: ['2026-05'], granularity: 'monthly' };
  expect([...groupsByPoint(days, may)].map(([key, groups]) => [key, groups.length])).toEqual([['2026-05', 3]]);
  const rows = modelRows(days);
  expect(rows.map(({ model, cost, byAccount }) => [model, cost, byAccount.size])).toEqual([['gpt', 5, 2]]);
  expect(accountCosts(rows).map(each => [each.name, each.cost, isCounted(each)])).toEqual([
    ['Shop (a)', 3, true],
    ['Shop (b)', 0.005, false],
  ]);
});
