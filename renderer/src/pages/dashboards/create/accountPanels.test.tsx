import { expect, test } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { chargeItemPanels } from './accountPanels.ts';

test('an account that is billed by the month has its panels too', async () => {
  fakeEngine(({ body }) => {
    const isMonthly = (body as { granularity: string }).granularity === 'monthly';
    return success({ dataPlane: { bills: isMonthly ? [abill('2026-11', [group('Cloud Servers', 494)])] : [] } });
  });
  const account = { id: 'a1', type: 'Linode', name: 'Status', isFilterSupported: true, rbacAccessId: '' };
  const panels = await chargeItemPanels(account, { filterDimensions: [] });
  expect(panels.map(({ dataSource }) => dataSource.serviceName)).toEqual(Array(3).fill('Cloud Servers'));
});
