import { expect, test, vi } from 'vitest';
import type { TimePeriod } from '#common/billRecords.ts';
import { abill, group } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { chargeItemPanels } from './accountPanels.ts';

const account = { id: 'a1', type: 'Linode', name: 'Status', isFilterSupported: true, rbacAccessId: '' };

test('an account that is billed by the month has its panels too', async () => {
  fakeEngine(({ body }) => {
    const isMonthly = (body as { granularity: string }).granularity === 'monthly';
    return success({ dataPlane: { bills: isMonthly ? [abill('2026-11', [group('Cloud Servers', 494)])] : [] } });
  });
  const panels = await chargeItemPanels(account, { filterDimensions: [] });
  expect(panels.map(({ dataSource }) => dataSource.serviceName)).toEqual(Array(3).fill('Cloud Servers'));
});

test.each([
  { case: 'the month before, where nothing is billed this month', day: 20, month: '2026-11' },
  { case: 'its only month, where the account was connected on the 1st', day: 2, month: '2026-12' },
])('$case, tells the services; a dashboard without any is refused', async ({ day, month }) => {
  vi.useFakeTimers({ now: new Date(2026, 11, day), toFake: ['Date'] });
  const billed = new Set([month]);
  fakeEngine(({ body }) => {
    const { start } = (body as { timePeriod: TimePeriod }).timePeriod;
    return success({ dataPlane: { bills: billed.has(start) ? [abill(start, [group('Cloud Servers', 494)])] : [] } });
  });
  expect(await chargeItemPanels(account, { filterDimensions: [] })).toHaveLength(3);
  billed.clear();
  await expect(chargeItemPanels(account, { filterDimensions: [] })).rejects.toThrow();
  vi.useRealTimers();
});
