import { expect, test } from 'vitest';
import { periodParams } from './periodParams.ts';
import { viewAddress } from './viewAddress.ts';

const account = '/bills/account/1?grant=g&tab=explorer&month=2025-03&billType=invoice&currency=EUR&groupBy=region';

test.each([
  {
    case: 'another account: period, metric and currency go along, grouping and share stay behind',
    to: '/bills/account/2',
    is: '/bills/account/2?month=2025-03&billType=invoice&currency=EUR',
  },
  {
    case: 'the own account, seen from the shared one: another bill',
    to: '/bills/account/1',
    is: '/bills/account/1?month=2025-03&billType=invoice&currency=EUR',
  },
  {
    case: 'another month of the same bill: all goes along',
    to: '/bills/account/1?grant=g',
    patch: periodParams('2025-04'),
    is: '/bills/account/1?grant=g&tab=explorer&month=2025-04&billType=invoice&currency=EUR&groupBy=region',
  },
  {
    case: 'the same account among the anomalies',
    to: '/anomaly/account/1?grant=g&tab=anomaly',
    is: '/anomaly/account/1?grant=g&tab=anomaly&month=2025-03&billType=invoice&currency=EUR&groupBy=region',
  },
  {
    case: 'a cost centre of the organisation on show',
    from: '/bills/domain/1?period=2025-Q1&ruleset=7',
    to: '/bills/domain/1/unit/2',
    patch: { tab: 'anomaly' },
    is: '/bills/domain/1/unit/2?period=2025-Q1&tab=anomaly',
  },
  { case: 'nothing to take along', from: '/', to: '/bills/accounts', is: '/bills/accounts' },
])('$case', ({ from = account, to, patch, is }) => {
  const [pathname = '', search = ''] = from.split('?');
  expect(viewAddress({ pathname, search: `?${search}` }, to, patch)).toBe(is);
});
