import { K8sService, type K8sSpan } from './K8sService.ts';
import { useAsyncData } from './useAsyncData.ts';

/** Whose costs a view shows. Empty ids: none yet, nothing is read. */
export interface K8sScope {
  accountId: string;
  clusterId: string;
  currency: string;
}

/** The cost rows of a month or span. Cards, charts and tables of one period share one read. */
export function useK8sBills(scope: K8sScope, period: { month: string } | K8sSpan, enabled = true) {
  const { accountId, clusterId, currency } = scope;
  const load = async () => {
    const { data } = await K8sService.listBills(accountId, { ...period, clusterId, toCurrency: currency });
    return data?.bills ?? [];
  };
  const wanted = enabled && Boolean(accountId && clusterId);
  return useAsyncData(load, [accountId, clusterId, currency, period], { name: ['k8sBills'], enabled: wanted });
}
