import { expect, test } from 'vitest';
import { fakeEngine, success } from './fakeEngine.ts';
import { K8sService } from './K8sService.ts';

const cluster = { clusterId: 'c', toCurrency: 'CNY' };
const monthly = (from: string, to: string) => ({ ...cluster, granularity: 'monthly' as const, from, to });
type Asked = { month?: string; from: string; to: string; granularity: string };

test('a span by months is read as days at its ends and as months between them', async () => {
  const { requests } = fakeEngine(({ body }) => {
    const { month, from } = body as Asked;
    return success({ bills: [{ timestamp: month ?? from, granularity: month ? 'monthly' : 'daily' }] });
  });
  const { data } = await K8sService.listBills('a', monthly('2024-01-15', '2024-03-10'));
  expect(requests.map(({ body }) => body)).toEqual([
    { ...cluster, granularity: 'daily', from: '2024-01-15', to: '2024-01-31' },
    { ...cluster, month: '2024-02' },
    { ...cluster, granularity: 'daily', from: '2024-03-01', to: '2024-03-10' },
  ]);
  expect(data?.bills).toEqual(
    ['2024-01', '2024-02', '2024-03'].map(timestamp => ({ timestamp, granularity: 'monthly' })),
  );

  requests.length = 0;
  const asked = [
    { ...cluster, month: '2024-02' },
    { ...cluster, granularity: 'daily' as const, from: '2024-01-30', to: '2024-02-02' },
  ];
  for (const req of asked) await K8sService.listBills('a', req);
  expect(requests.map(({ body }) => body)).toEqual(asked);
});

test('the days of a month go before its own figure, which stands in where there are none', async () => {
  const point = (timestamp: string, subKey: string, total: number) => ({
    timestamp,
    groupKey: 'shop',
    subKey,
    total,
    invoice: total * 2,
  });
  fakeEngine(({ body }) =>
    success({
      trend:
        (body as Asked).granularity === 'daily'
          ? [point('2024-03-01', 'ecs', 1), point('2024-03-02', 'slb', 5), point('2024-03-02', 'ecs', 2)]
          : [point('2024-03', 'ecs', 99), point('2024-02', 'ecs', 7)],
    }),
  );
  const req = { ...monthly('2024-02-01', '2024-03-31'), groupBy: 'namespace' as const, labelKey: '' };
  const { data } = await K8sService.listTrendGrouped('a', req);
  expect(data?.trend).toEqual([point('2024-02', 'ecs', 7), point('2024-03', 'ecs', 3), point('2024-03', 'slb', 5)]);
});

test('a month whose first days are no longer kept has its own figure, and zeros that are left out count as such', async () => {
  fakeEngine(({ body }) =>
    success({
      trend:
        (body as Asked).granularity === 'daily'
          ? [
              { timestamp: '2024-02-20', total: 4 },
              { timestamp: '2024-03-01', total: 1, idle: 1 },
              { timestamp: '2024-03-02', invoice: 3 },
            ]
          : [
              { timestamp: '2024-02', total: 70 },
              { timestamp: '2024-03', total: 99 },
            ],
    }),
  );
  const { data } = await K8sService.listTrend('a', monthly('2024-02-01', '2024-03-31'));
  const none = { total: 0, idle: 0, invoice: 0, gross: 0, coupon: 0 };
  expect(data?.trend).toEqual([
    { ...none, timestamp: '2024-02', total: 70 },
    { ...none, timestamp: '2024-03', total: 1, idle: 1, invoice: 3 },
  ]);
});

test('a part that fails fails the whole', async () => {
  fakeEngine(({ body }) => ((body as Asked).month ? { status: 500, data: {} } : success({ bills: [] })));
  await expect(K8sService.listBills('a', monthly('2024-01-15', '2024-02-29'))).rejects.toThrow('HTTP 500');
});
