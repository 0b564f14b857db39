import { useQueries } from '@tanstack/react-query';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { ABill, UBill } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type { BudgetTarget } from '#page/api/BudgetService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import type { MonthRange } from '../months.ts';
import type { ActualPayment } from '../spending.ts';

async function readPayments(target: BudgetTarget, [start, end]: MonthRange, toCurrency: string) {
  const { targetId, targetType, rbacAccessId, attributes } = target;
  const frame = { granularity: 'monthly', timePeriod: { start, end }, toCurrency } as const;
  let bills: readonly (ABill | UBill)[];
  if (targetType === 'account') {
    const includes = buildBillIncludes(attributes.dimensions ?? [], attributes.tags);
    const request = { ...frame, groupBy: 'total', includes, skipRows: true };
    const answer = await BillsService.listABills(targetId, request, rbacAccessId);
    bills = requireQuerySuccess(answer).data?.dataPlane?.bills ?? [];
  } else {
    const domainId = attributes.domainId!;
    const request = { ...frame, rulesetId: attributes.rulesetId! };
    const answer = await BillsService.listUBills(domainId, targetId || domainId, request, rbacAccessId);
    bills = requireQuerySuccess(answer).data?.dataPlane?.bills ?? [];
  }
  return bills
    .filter(({ noData }) => !noData)
    .map(({ timestamp, payment, currency }) => ({ date: timestamp, amount: payment.curr.total, currency }));
}

/** What a budget's target cost, once in every currency in which its periods are written. */
export function useActualPaymentData(target: BudgetTarget, range: MonthRange, currencies: readonly string[]) {
  const { targetType, targetId, attributes } = target;
  const enabled = targetType === 'account' ? targetId !== '' : Boolean(attributes.domainId && attributes.rulesetId);
  const reads = useQueries({
    queries: currencies.map(currency => ({
      queryKey: ['bills', 'budgetSpending', target, range, currency],
      queryFn: () => readPayments(target, range, currency),
      enabled,
    })),
  });
  const payments: ActualPayment[] = reads.flatMap(({ data }) => data ?? []);
  const failed = reads.find(({ isError }) => isError);
  return {
    payments,
    loading: reads.some(({ isLoading }) => isLoading),
    cause: failed?.error ?? null,
    refresh: () => Promise.all(reads.map(({ refetch }) => refetch())),
  };
}
