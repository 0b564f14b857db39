/*
 * Checks how the usage records of one service become chart series, totals and a currency. The
 * dates come first: they decide which records have a place, and records outside them drop out of
 * the series but still count in the totals. The fixtures surround the wanted service with near
 * misses, so a loose match shows up as a wrong sum.
 */
import { expect, test } from 'vitest';
import { money } from '#common/billFixtures.ts';
import { buildBillSeries, buildUsageSeries, serviceCurrency, serviceDates, serviceTotals } from './serviceSeries.ts';

/**
 * The currency is filled in above a payment of 5 and empty otherwise, so finding it means passing
 * over the empty ones.
 */
const item = (name: string, payment: number, used?: number, unit = 'GB') => ({
  name,
  bill: { ...money(payment), currency: payment > 5 ? 'EUR' : '' },
  usageSum: used === undefined ? null : [{ unit, curr: used, prev: 0, est: 0 }],
});
const posted = (records: ReturnType<typeof record>[], ...unposted: string[]) => ({
  records,
  unposted: new Set(unposted),
});
/**
 * One neighbour differs in case and the other repeats the name; their 1000 would stand out in the
 * totals. The service's own bill is the number of its charge items, not their sum.
 */
const record = (timestamp: string, ...chargeItemList: ReturnType<typeof item>[]) => ({
  timestamp,
  byService: [
    { serviceName: 'CDN', bill: money(1000) },
    { serviceName: 'Cdn', bill: money(chargeItemList.length), chargeItemList },
    { serviceName: 'Cdn', bill: money(1000) },
  ],
});

test.each([
  { case: 'a month that goes on', span: ['2024-05-01', '2024-05-31'], by: 'daily', count: 20, last: '2024-05-20' },
  {
    case: 'months from the middle of one',
    span: ['2024-01-22', '2024-05-20'],
    by: 'monthly',
    count: 5,
    last: '2024-05',
  },
  { case: 'the future', span: ['2024-06-01', '2024-06-30'], by: 'daily', count: 0, last: undefined },
] as const)('$case has $count buckets', ({ span: [start, end], by, count, last }) => {
  // The end of the period is cut to today. For the future this puts the end before the start,
  // which gives no buckets.
  const dates = serviceDates({ start, end }, by, '2024-05-20');
  expect(dates).toHaveLength(count);
  expect(dates.at(-1)).toBe(last);
});

test('the days of partial months add up in their months', () => {
  // January gets 1 + 2.125 + 3 = 6.125 for the first item. The names timestamp and __proto__ would
  // clash with a row's own field or an object's prototype if they were used as plain keys.
  const records = [
    record('2024-01-22', item('timestamp', 1, 2), item('__proto__', 4)),
    record('2024-01-23T00:00:00Z', item('timestamp', 2.125, 3, 'TB'), item('timestamp', 3)),
    record('2024-02', item('timestamp', 10), item('refund', -7)),
    record('2024-06-01', item('timestamp', 100)),
  ];
  const dates = ['2024-01', '2024-02'];
  // The series keep 6.125, while the chart rows round it to 6.13. June has no place among the
  // dates, so its 100 is missing here.
  expect(buildBillSeries(posted(records), dates, 'Cdn', 'payment')).toEqual({
    series: [
      { name: 'timestamp', data: [6.125, 10] },
      { name: '__proto__', data: [4, 0] },
      { name: 'refund', data: [0, -7] },
    ],
    chartData: [
      { timestamp: '2024-01', values: [6.13, 4, 0] },
      { timestamp: '2024-02', values: [10, 0, -7] },
    ],
    pieData: [
      { name: 'timestamp', value: 16.125 },
      { name: '__proto__', value: 4 },
      { name: 'refund', value: -7 },
    ],
  });
  expect(buildUsageSeries(posted(records), dates, 'Cdn')).toEqual([{ name: 'timestamp', data: [5, 0], unit: 'GB' }]);
  // The totals are the service's own, whatever the charts leave out.
  expect(serviceTotals(records, 'Cdn')).toEqual({ price: 14, invoice: 10.5, coupon: 3.5, payment: 7 });
  // The first currency that isn't empty belongs to the payment of 10. No service matches the
  // lower-case name, so the currency that was asked for comes back.
  expect(serviceCurrency(records, 'Cdn', 'USD')).toBe('EUR');
  expect(serviceCurrency(records, 'cdn', 'USD')).toBe('USD');
});

test('the trend draws the eight largest charge items, the breakdown all', () => {
  const items = Array.from({ length: 10 }, (_, index) => item(`item ${index}`, index + 1));
  const { series, pieData } = buildBillSeries(
    posted([record('2024-05-01', ...items)]),
    ['2024-05-01'],
    'Cdn',
    'invoice',
  );
  expect(series.map(({ name }) => name)).toEqual(pieData.slice(0, 8).map(({ name }) => name));
  expect(pieData).toHaveLength(10);
  // The invoice is one and a half times the payment, so the payment of 10 gives 15.
  expect(pieData[0]).toEqual({ name: 'item 9', value: 15 });
});

test('a day without a bill is no day without use', () => {
  const days = ['2024-05-01', '2024-05-02', '2024-05-03'];
  // The second day has a record but isn't posted, so its zeros must not show. The third has no
  // record but is posted, which makes it a true zero.
  const records = posted(
    [record(days[0]!, item('Storage', 2, 435)), record(days[1]!, item('Storage', 0, 0))],
    days[1]!,
  );
  expect(buildUsageSeries(records, days, 'Cdn')[0]?.data).toEqual([435, undefined, 0]);
  expect(buildBillSeries(records, days, 'Cdn', 'payment').series[0]?.data).toEqual([2, undefined, 0]);
});
