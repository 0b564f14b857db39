import type { Metric } from '#common/billRecords.ts';
import type { AddressPatch } from './BillsViewParams.ts';

/** The metric that a view's address names, in whichever form. */
export function urlMetric(params: URLSearchParams): Metric {
  return ['billType', 'kind', 'metric'].some(name => params.get(name) === 'invoice') ? 'invoice' : 'payment';
}

/** How a chosen metric is written into the address. */
export function metricParams(metric: Metric): AddressPatch {
  return { billType: metric === 'payment' ? null : metric, kind: null, metric: null };
}
