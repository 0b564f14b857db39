import type { Metric } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import { bucketsOf } from '#common/segments.ts';
import type { ServiceRecords } from '#page/api/billSpans.ts';
import { buildUsageSeries, nothingYet, placedItems } from '#page/billParts/charts/serviceSeries.ts';
import { amountOf } from './billModel.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';

export interface UsageItem {
  name: string;
  /** May be empty. */
  unit: string;
  /** Without a value where nothing is posted yet. */
  rows: { timestamp: string; value: number | undefined }[];
}

/** What a service's charge items cost and how much of them was used in a range. */
export interface ServiceUsage extends ServiceRecords {
  range: PanelRange;
}

const datesOf = ({ from, to, granularity }: PanelRange) => bucketsOf({ start: from, end: to }, granularity);

/** The cost of every charge item, also of those that cost nothing. */
export function chargeItemCost({ range, ...service }: ServiceUsage, metric?: Metric): PanelChartModel {
  const buckets = datesOf(range);
  const items = new Map<string, (number | undefined)[]>();
  let currency = currencyOf({ currency: range.toCurrency });
  for (const { place, name, item } of placedItems(service, buckets)) {
    let amounts = items.get(name);
    if (!amounts) items.set(name, (amounts = nothingYet(buckets, service.unposted)));
    if (amounts[place] !== undefined) amounts[place] += amountOf(item.bill ?? {}, metric);
    currency = item.bill?.currency || currency;
  }
  const amounts = [...items.values()];
  const rows = buckets.map((timestamp, place) => ({ timestamp, values: amounts.map(values => values[place]) }));
  return { rows, series: [...items.keys()], unit: '', currency, usageMode: false };
}

/** How much of each charge item of a service was used, most first; those that weren't used are left out. */
export function usageItems({ range, ...records }: ServiceUsage, serviceName: string): UsageItem[] {
  const buckets = datesOf(range);
  return buildUsageSeries(records, buckets, serviceName).map(({ data, ...item }) => ({
    ...item,
    rows: buckets.map((timestamp, place) => ({ timestamp, value: data[place] })),
  }));
}

/** How much of one charge item was used. */
export function chargeItemUsage(usage: ServiceUsage, serviceName: string, chargeItemName?: string): PanelChartModel {
  const item = usageItems(usage, serviceName).find(({ name }) => name === chargeItemName);
  return {
    rows: (item?.rows ?? []).map(({ timestamp, value }) => ({ timestamp, values: [value] })),
    series: item ? [item.name] : [],
    unit: item?.unit ?? '',
    currency: currencyOf({ currency: usage.range.toCurrency }),
    usageMode: true,
  };
}
