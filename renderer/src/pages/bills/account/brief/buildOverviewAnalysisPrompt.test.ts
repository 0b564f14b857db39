import { expect, test } from 'vitest';
import type { Overview, OverviewItem } from '#common/overview/overviewRecords.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildOverviewAnalysisPrompt } from './buildOverviewAnalysisPrompt.ts';

test('the evidence holds the dearest of what the brief shows, as the brief has it', () => {
  const usage = ['Hours', 'GB', 'Requests', 'Calls'].map(unit => ({ unit, curr: 2, prev: 1 }));
  const item = { resourceId: 'acs:ecs:i-1', service: 'ecs', region: '', curr: 5, prev: 3, delta: 2, usage };
  const items = Array<OverviewItem>(5).fill(item as unknown as OverviewItem);
  const driver = { name: 'ECS', curr: 9, prev: 4, delta: 5, items };
  const totals = { curr: 9.123, prev: 4 };
  const overview = {
    meta: { metric: 'payment', currency: 'USD', mode: 'same-period', prevBuckets: 1 },
    totals,
    services: { items: [{ name: 'ECS', curr: 9, prev: 4, delta: 5 }] },
    drivers: Array(5).fill(driver),
    anomalies: { available: false, items: [] },
    newItems: [],
    goneItems: items,
    topResources: [],
  } as unknown as Overview;
  const prompt = buildOverviewAnalysisPrompt({ browser: 'ABILL' } as ViewContext, overview);
  const evidence = JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!);
  expect(evidence).toMatchObject({
    basis: { comparison: 'same-period', latestSyncAt: null, resourceScope: 'all' },
    totals,
    topGroups: [{ current: 9, previous: 4, change: 5, currentPeriodAmount: 9, previousPeriodAmount: 4 }],
    anomalies: null,
    newItems: [],
  });
  const { costChanges, goneItems } = evidence;
  expect([costChanges, costChanges[0].items, goneItems, goneItems[0].usage].map(({ length }) => length)).toEqual([
    3, 3, 3, 3,
  ]);
  expect(goneItems[0]).not.toHaveProperty('region');
});
