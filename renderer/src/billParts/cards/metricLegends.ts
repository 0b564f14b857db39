import type { Metric } from '#common/billRecords.ts';

/** What the legends of trends call the metrics. */
export const METRIC_LEGENDS: Record<Metric, string> = {
  payment: 'charts.legendPayment',
  invoice: 'charts.legendInvoice',
};

export const otherMetric = (metric: Metric): Metric => (metric === 'payment' ? 'invoice' : 'payment');
