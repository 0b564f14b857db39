import type { Granularity, Metric, TimePeriod } from '#common/billRecords.ts';
import { round } from '#common/round.ts';
import { bucketsOf } from '#common/segments.ts';
import type { UsageByService, UsageServiceBucket } from '#page/api/accountBillCalls.ts';
import type { ServiceRecords } from '#page/api/billSpans.ts';

// What a service's usage records say about its charge items, for the charts.

type ChargeItem = NonNullable<UsageByService['chargeItemList']>[number];
type Records = readonly UsageServiceBucket[];

/** The most charge items that the trend draws. */
export const MAX_LINE_SERIES = 8;

export interface ItemSeries {
  name: string;
  /** One amount for each bucket; undefined where nothing is posted yet. */
  data: (number | undefined)[];
}

export interface UsageSeries extends ItemSeries {
  /** May be empty. */
  unit: string;
}

export interface BillSeries {
  /** The largest charge items. */
  series: ItemSeries[];
  /** One row for each bucket; `values` follow the order of `series`, since any name may be taken by a row's own field. */
  chartData: { timestamp: string; values: (number | undefined)[] }[];
  /** All charge items that cost something. */
  pieData: { name: string; value: number }[];
}

export function metricValue({ bill }: ChargeItem, metric: Metric): number {
  return (metric === 'invoice' ? bill?.invoice : bill?.payment)?.curr?.total ?? 0;
}

function matchingService({ byService }: UsageServiceBucket, serviceName: string): UsageByService | undefined {
  return byService?.find(service => service.serviceName === serviceName);
}

function collectChargeItems(records: Records, serviceName: string): ChargeItem[] {
  return records.flatMap(record => matchingService(record, serviceName)?.chargeItemList ?? []);
}

/** The days or months of a period as far as they have begun. */
export const serviceDates = ({ start, end }: TimePeriod, granularity: Granularity, today: string): string[] =>
  bucketsOf({ start, end: end < today ? end : today }, granularity);

/**
 * The charge items of a service, or of all, with their place among the days or months; the days of a month that is cut come
 * one by one. Those of a time that isn't posted are left out: they are only there because of the time before.
 */
export function placedItems({ records, unposted }: ServiceRecords, dates: readonly string[], serviceName?: string) {
  const places = new Map(dates.map((date, index) => [date, index]));
  return records.flatMap(({ timestamp, byService }) => {
    const place = places.get(timestamp.slice(0, dates[0]?.length));
    if (place === undefined || unposted.has(dates[place]!)) return [];
    return (byService ?? [])
      .filter(service => serviceName === undefined || service.serviceName === serviceName)
      .flatMap(service => service.chargeItemList ?? [])
      .map(item => ({ place, name: item.name || '—', item }));
  });
}

const sum = (values: readonly (number | undefined)[]) => values.reduce<number>((total, value = 0) => total + value, 0);

/** Nothing so far on any of the dates, as far as that is known. */
export const nothingYet = (dates: readonly string[], unposted: ReadonlySet<string>) =>
  dates.map(date => (unposted.has(date) ? undefined : 0));

function add(data: (number | undefined)[], place: number, amount: number) {
  if (data[place] !== undefined) data[place] += amount;
}

const rounded = (value: number | undefined, decimals: number) => value && round(value, decimals);

export function buildBillSeries(
  service: ServiceRecords,
  dates: readonly string[],
  serviceName: string,
  metric: Metric,
): BillSeries {
  const rows = new Map<string, (number | undefined)[]>();
  for (const { place, name, item } of placedItems(service, dates, serviceName)) {
    let row = rows.get(name);
    if (!row) rows.set(name, (row = nothingYet(dates, service.unposted)));
    add(row, place, metricValue(item, metric));
  }
  const all = Array.from(rows, ([name, data]) => ({ name, data, total: sum(data) }));
  all.sort((one, other) => other.total - one.total);
  const series = all.slice(0, MAX_LINE_SERIES).map(({ name, data }) => ({ name, data }));
  return {
    series,
    chartData: dates.map((timestamp, index) => ({
      timestamp,
      values: series.map(({ data }) => rounded(data[index], 2)),
    })),
    pieData: all.filter(({ total }) => total !== 0).map(({ name, total }) => ({ name, value: total })),
  };
}

export function buildUsageSeries(
  service: ServiceRecords,
  dates: readonly string[],
  serviceName: string,
): UsageSeries[] {
  const rows = new Map<string, UsageSeries>();
  for (const { place, name, item } of placedItems(service, dates, serviceName)) {
    const used = item.usageSum?.[0];
    if (!used) continue;
    let row = rows.get(name);
    if (!row) rows.set(name, (row = { name, data: nothingYet(dates, service.unposted), unit: '' }));
    row.unit ||= used.unit ?? '';
    add(row.data, place, used.curr ?? 0);
  }
  return Array.from(rows.values(), row => ({ ...row, data: row.data.map(value => rounded(value, 4)) }))
    .filter(({ data }) => data.some(Boolean))
    .sort((one, other) => sum(other.data) - sum(one.data));
}

/** What the service cost in all records, also in those that no chart shows. */
export function serviceTotals(records: Records, serviceName: string) {
  const totals = { price: 0, invoice: 0, coupon: 0, payment: 0 };
  for (const record of records) {
    const bill = matchingService(record, serviceName)?.bill;
    totals.price += bill?.price?.total ?? 0;
    totals.invoice += bill?.invoice?.curr?.total ?? 0;
    totals.coupon += bill?.coupon?.total ?? 0;
    totals.payment += bill?.payment?.curr?.total ?? 0;
  }
  return totals;
}

/** The currency that the records are in, which needn't be the one that was asked for. */
export function serviceCurrency(records: Records, serviceName: string, asked: string): string {
  return collectChargeItems(records, serviceName).find(({ bill }) => bill?.currency)?.bill.currency ?? asked;
}
