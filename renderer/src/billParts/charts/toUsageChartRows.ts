/*
 * Flattens nested usage into rows with plain numbers for the charts, one row for each input and in
 * the same order. Missing amounts become 0 and a missing key or description becomes an empty
 * string, so code that sums the rows needs no checks of its own.
 */
import type { GroupKey, InvoiceAmounts, PaymentAmounts, UsageGroup } from '#common/billRecords.ts';

/** What one charge item of one group cost. */
export interface UsageChartRow extends Pick<UsageGroup, Names> {
  groupKey: GroupKey;
  payment: number;
  previousPayment: number;
  invoice: number;
  previousInvoice: number;
}

type Names = 'serviceCode' | 'serviceName' | 'chargeItemCode' | 'chargeItemName';

/** A usage row, or anything that is grouped, named and paid for like one. */
export interface ChartedUsage extends Pick<UsageGroup, Names> {
  /**
   * May lack its key, its description or both.
   */
  groupKey?: Partial<GroupKey>;
  bill?: {
    payment?: Pick<PaymentAmounts, 'curr' | 'prev'>;
    invoice?: Pick<InvoiceAmounts, 'curr' | 'prev'>;
  };
}

export function toUsageChartRows(groups: readonly ChartedUsage[]): UsageChartRow[] {
  // The optional names are copied only when defined, so a row lacks the property instead of
  // holding undefined. An input of {} gives an empty group key and four zeros.
  return groups.map(({ groupKey, serviceCode, serviceName, chargeItemCode, chargeItemName, bill }) => ({
    groupKey: { ...groupKey, key: groupKey?.key ?? '', desc: groupKey?.desc ?? '' },
    ...(serviceCode !== undefined && { serviceCode }),
    ...(serviceName !== undefined && { serviceName }),
    ...(chargeItemCode !== undefined && { chargeItemCode }),
    ...(chargeItemName !== undefined && { chargeItemName }),
    payment: bill?.payment?.curr?.total ?? 0,
    previousPayment: bill?.payment?.prev?.total ?? 0,
    invoice: bill?.invoice?.curr?.total ?? 0,
    previousInvoice: bill?.invoice?.prev?.total ?? 0,
  }));
}
