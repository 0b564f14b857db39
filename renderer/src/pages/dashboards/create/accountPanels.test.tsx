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

test('where nothing is billed this month the month before tells the services, and a dashboard without any is refused', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 20), toFake: ['Date'] });
  const billed = new Set(['2026-11']);
  fakeEngine(({ body }) => {
    const { start } = (body as { timePeriod: TimePeriod }).timePeriod;
    return success({ dataPlane: { bills: billed.has(start) ? [abill(start, [group('Cloud Servers', 494)])] : [] } });
  });
  expect(await chargeItemPanels(account, { filterDimensions: [] })).toHaveLength(3);
  billed.clear();
  await expect(chargeItemPanels(account, { filterDimensions: [] })).rejects.toThrow();
  vi.useRealTimers();
});
