import { type K8sGroupBy, K8sService, type K8sSpan } from './K8sService.ts';
import { useAsyncData } from './useAsyncData.ts';
import type { K8sScope } from './useK8sBills.ts';

/** A cluster's cost by days or months. */
export function useK8sTrend({ accountId, clusterId, currency }: K8sScope, span: K8sSpan, enabled = true) {
  const { granularity, from, to } = span;
  const load = async () => {
    const req = { granularity, from, to, clusterId, toCurrency: currency };
    return (await K8sService.listTrend(accountId, req)).data?.trend ?? [];
  };
  const wanted = enabled && Boolean(accountId && clusterId);
  return useAsyncData(load, [accountId, clusterId, granularity, from, to, currency], {
    name: ['k8sTrend'],
    enabled: wanted,
  });
}

/** The same by groups. The label key counts only where labels group. */
export function useK8sGroupedTrend(
  { accountId, clusterId, currency }: K8sScope,
  { granularity, from, to }: K8sSpan,
  groupBy: K8sGroupBy,
  labelKey: string,
) {
  const label = groupBy === 'label' ? labelKey : '';
  const load = async () => {
    const req = { granularity, from, to, clusterId, groupBy, labelKey: label, toCurrency: currency };
    return (await K8sService.listTrendGrouped(accountId, req)).data?.trend ?? [];
  };
  return useAsyncData(load, [accountId, clusterId, granularity, from, to, currency, groupBy, label], {
    name: ['k8sTrendGrouped'],
    enabled: Boolean(accountId && clusterId),
  });
}
