import { beforeEach, expect, test, vi } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import { monthEnd } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { i18n } from '#page/config/i18n.ts';
import { briefResourceIncludes, getCostBrief, shortResource } from './costBrief.ts';

const amount = (total: number) => ({ payment: { curr: { total } }, invoice: { curr: { total: total / 2 } } });
const group = (key: string, total: number) => ({ groupKey: { key, desc: '' }, ...amount(total) });

let asked: { granularity: string; groupBy: string }[] = [];
beforeEach(async () => {
  await i18n.changeLanguage('en');
  asked = [];
  vi.spyOn(BillsService, 'listABills').mockImplementation(async (_id, request) => {
    asked.push({ granularity: request.granularity, groupBy: request.groupBy });
    const monthly = request.granularity === 'monthly';
    const bills = (monthly ? ['2024-05'] : ['2024-04-01', '2024-05-01']).map(day => ({
      ...abill(day, []),
      ...amount(monthly ? 130 : 100),
      groups: [group('ec2', 60), group('N/A', monthly ? 70 : 39.9)],
    }));
    return { code: 0, data: { dataPlane: { bills } } } as never;
  });
});
const query = { accountId: 'a1', period: '2024-05', groupBy: 'service', currency: '', metric: 'payment' } as const;

test('what the groups leave over has a row of its own, and a month is what its own bill says', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 4, 2, 9) });
  const { totals, services, meta } = await getCostBrief({ ...query, accountType: 'AWS' });
  expect(asked).toEqual([
    { granularity: 'daily', groupBy: 'service' },
    { granularity: 'monthly', groupBy: 'service' },
  ]);
  expect([totals.curr, totals.delta, meta.billBasis]).toEqual([130, 0, true]);
  expect(services.items.map(({ name, curr, prev }) => [name, curr, prev])).toEqual([
    ['N/A', 70, 39.9],
    ['ec2', 60, 60],
    ['Unassigned cost', 0, 0.1],
  ]);
  const invoice = await getCostBrief({ ...query, metric: 'invoice', accountType: 'AWS' });
  expect([invoice.totals.curr, invoice.meta.metric]).toEqual([65, 'invoice']);
  vi.useRealTimers();
});

test('an account that bills whole months alone is asked for nothing else', async () => {
  const week = await getCostBrief({ ...query, period: '2024-W20', accountType: 'Linode' });
  expect([asked, week.totals.curr]).toEqual([[], 0]);
  await getCostBrief({ ...query, period: '2024-Q2', accountType: 'Linode' });
  expect(asked).toEqual([{ granularity: 'monthly', groupBy: 'total' }]);
});

test('a month that a long range shares with the time before it counts for each with its own days alone', async () => {
  vi.spyOn(BillsService, 'listABills').mockImplementation(async (_id, { granularity, timePeriod }) => {
    // One a day.
    const bills = bucketsOf(timePeriod, granularity).map(ts => {
      const days = granularity === 'daily' ? 1 : Number(monthEnd(`${ts}-01`).slice(8));
      return { ...abill(ts, []), ...amount(days), groups: [group('ec2', days)] };
    });
    return { code: 0, data: { dataPlane: { bills } } } as never;
  });
  // 5 months before, 4 in the range; both have 102 days.
  const { totals, services, meta } = await getCostBrief({
    ...query,
    period: '2026-09-10~2026-12-20',
    accountType: 'AWS',
  });
  expect([totals.curr, totals.prev, totals.deltaPct]).toEqual([102, 102, 0]);
  expect(meta.mode).toBe('same-period');
  expect(services.items).toMatchObject([{ curr: 102, prev: 102, share: 100 }]);
});

test("a quarter that isn't over stands beside nothing", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 6, 9) });
  const { meta, totals } = await getCostBrief({ ...query, period: '2024-Q2', accountType: 'AWS' });
  vi.useRealTimers();
  expect([totals.curr, totals.deltaPct, meta.prevSpan]).toEqual([130, null, null]);
});

test('resources are narrowed by the values of a tag', () => {
  expect(briefResourceIncludes('tag::team', ['a'])).toEqual({ dimensions: [], tag: { key: 'team', values: ['a'] } });
  expect(briefResourceIncludes('vtag::team', ['a'])).toEqual({ dimensions: [{ key: 'vtag::team', values: ['a'] }] });
  expect(briefResourceIncludes('service', ['a'])).toEqual({ dimensions: [] });
  expect(shortResource('acs:fc:cn/functions/resize;v=2')).toBe('resize');
});
