import { type K8sBill, K8sService, type K8sSpan } from './K8sService.ts';
import { useAsyncData } from './useAsyncData.ts';

/** Whose costs a view shows. Empty ids: none yet, nothing is read. */
export interface K8sScope {
  accountId: string;
  clusterId: string;
  currency: string;
}

const isCharged = ({ price, invoice, coupon, payment }: K8sBill) =>
  [price, invoice?.curr, coupon, payment?.curr].some(amount => amount?.total);

/**
 * The cost rows of a month or span. Cards, charts and tables of one period share one read. Until something is posted there
 * are none: what only the period before had says nothing of this one.
 */
export function useK8sBills(scope: K8sScope, period: { month: string } | K8sSpan, enabled = true) {
  const { accountId, clusterId, currency } = scope;
  const load = async () => {
    const { data } = await K8sService.listBills(accountId, { ...period, clusterId, toCurrency: currency });
    const bills = data?.bills ?? [];
    return bills.some(isCharged) ? bills : [];
  };
  const wanted = enabled && Boolean(accountId && clusterId);
  return useAsyncData(load, [accountId, clusterId, currency, period], { name: ['k8sBills'], enabled: wanted });
}
