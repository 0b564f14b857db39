/*
 * Finds out which resources and months the cost rows touch, reads the bills of these resources
 * month by month, and cuts their charges down to what the rows pay. Allocation comes before
 * merging because the scope's share of a resource can differ from month to month. Alongside the
 * bills it returns the totals of both sides and the state of the read.
 */
import { useMemo } from 'react';
import { type K8sBill, type K8sResourceBill, K8sService } from '#page/api/K8sService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { allocateRBillCharges } from './allocateRBillCharges.ts';
import { mergeRBillsByResource } from './mergeRBillsByResource.ts';
import { resourceKeyOf } from './resourceKeyOf.ts';

interface MonthRBills {
  month: string;
  rbills: K8sResourceBill[];
}

/**
 * One shared array, so that the memo below isn't recomputed on each render while there is no data.
 */
const NONE: MonthRBills[] = [];
const paymentOf = ({ payment }: Pick<K8sBill, 'payment'>) => payment?.curr?.total ?? 0;

/** The resources behind cost rows, and what the rows pay of each in each month. */
function readScope(bills: readonly K8sBill[]) {
  const resourceIds = new Set<string>();
  const paymentsByMonth = new Map<string, Map<string, number>>();
  // Includes rows without a resource or a month, which have no part in the allocation.
  let scopePayment = 0;
  for (const bill of bills) {
    scopePayment += paymentOf(bill);
    const key = resourceKeyOf(bill);
    if (key) resourceIds.add(key);
    // A daily "2026-11-05" and a monthly "2026-11" both fall under "2026-11".
    const month = bill.timestamp?.slice(0, 7);
    if (!month) continue;
    let payments = paymentsByMonth.get(month);
    if (!payments) paymentsByMonth.set(month, (payments = new Map()));
    if (key) payments.set(key, (payments.get(key) ?? 0) + paymentOf(bill));
  }
  // Sorted because mergeRBillsByResource wants its months ascending; as text, year-month sorts by
  // time.
  return { resourceIds: [...resourceIds], months: [...paymentsByMonth.keys()].sort(), paymentsByMonth, scopePayment };
}

/** The cloud's charge items behind cost rows, with the amounts that fall to these rows. */
export function useK8sScopeRBills(accountId: string, bills: readonly K8sBill[], currency: string) {
  const scope = useMemo(() => readScope(bills), [bills]);
  const { resourceIds, months, scopePayment } = scope;
  // The months are asked for in parallel. Promise.all keeps their order whichever answers first,
  // and one failure fails the whole read.
  const load = () =>
    Promise.all(
      months.map(async (month): Promise<MonthRBills> => {
        const { data } = await K8sService.listRBills(accountId, { month, resourceIds, toCurrency: currency });
        return { month, rbills: data?.rbills ?? [] };
      }),
    );
  // Without an account, a resource or a month there is nothing to ask for.
  const enabled = accountId !== '' && resourceIds.length > 0 && months.length > 0;
  const read = useAsyncData(load, [accountId, months, resourceIds, currency], {
    name: ['k8sScopeRBills'],
    enabled,
  });

  const answers = read.data ?? NONE;
  const rbills = useMemo(
    () =>
      mergeRBillsByResource(
        answers.flatMap(({ month, rbills }) =>
          allocateRBillCharges(rbills, scope.paymentsByMonth.get(month) ?? new Map()),
        ),
      ),
    [answers, scope],
  );
  // Allocation scales charge items and leaves the bill's own payment whole, so this is the full
  // cost. A scope paying 25 of 100 has a fraction of 0.25.
  const rawPayment = rbills.reduce((sum, rbill) => sum + paymentOf(rbill), 0);
  return {
    rbills,
    scopePayment,
    /** What the resources cost in all. */
    rawPayment,
    /** The scope's part of that. */
    fraction: rawPayment > 0 ? Math.min(1, scopePayment / rawPayment) : 1,
    loading: read.loading,
    refreshing: read.refreshing,
    error: read.error,
    cause: read.cause,
    refresh: read.refresh,
  };
}
