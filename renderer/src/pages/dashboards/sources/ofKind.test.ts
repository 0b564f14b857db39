import { expect, test } from 'vitest';
import { source } from '../panelFixtures.ts';
import { ofKind } from './ofKind.ts';

const filter = (key: string, value: string) => ({ key, values: [value] });

test.each([
  { from: 'vIzoze', groupBy: 'service', to: 'pBills', is: 'service' },
  { from: 'vIzoze', groupBy: 'chargeType', to: 'pBills', is: undefined },
  { from: 'pBills', groupBy: 'region', to: 'dBills', is: undefined },
  { from: 'dBills', groupBy: 'unit', to: 'vIzoze', is: undefined },
  { from: 'pBills', groupBy: 'region', to: 'vIzoze', is: 'region' },
] as const)('$from by $groupBy becomes $to by $is', ({ from, groupBy, to, is }) => {
  expect(ofKind(source({ type: from, groupBy }), to).groupBy).toBe(is);
});

test('the service of a filter is the one that the panel goes on with', () => {
  const filtered = source({ filterDimensions: [filter('service', 'RDS'), filter('region', 'eu')], serviceName: 'EC2' });
  expect(ofKind(filtered, 'chargeItemBills')).toMatchObject({
    serviceName: 'RDS',
    filterDimensions: [filter('region', 'eu')],
  });
});
