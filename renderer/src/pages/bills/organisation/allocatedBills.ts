import type { ABill, Metric, UBill, UBillAccount } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import type { BriefAccount } from '../aggregate/BriefAccount.ts';

/** An account as it is allocated: it may come twice, once of its own and once through a mount. */
export interface AllocatedBill extends ABill {
  account: UBillAccount;
}

export function allocatedBills({ billByAccount, ...bill }: UBill, byResource: string): AllocatedBill[] {
  return (billByAccount ?? []).map(account => ({
    ...account,
    account,
    id: acctKey(account),
    name: account.accountName || account.accountId,
    type: account.accountType,
    groupBy: account.groupBy || 'service',
    granularity: bill.granularity,
    timestamp: bill.timestamp,
    currency: bill.currency,
    groups: (account.groups ?? []).map(group =>
      account.isResourceMapping ? { ...group, groupKey: { key: byResource, desc: '' } } : group,
    ),
  }));
}

/** What a brief reads of a bill; `payment` is the metric shown. */
export const briefAccounts = (bill: UBill, metric: Metric): BriefAccount[] =>
  (bill.billByAccount ?? []).map(account => ({
    id: acctKey(account),
    name: account.accountName || account.accountId,
    type: account.accountType,
    noData: Boolean(bill.noData || account.noData),
    payment: account[metric],
    invoice: account.invoice,
  }));

/** Nothing is posted where no account has anything. */
export const withNoData = (bill: UBill): UBill => ({
  ...bill,
  noData: Boolean(bill.noData) || !(bill.billByAccount ?? []).some(({ noData }) => !noData),
});

/** The cost centres right below a bill's own. It may list itself and the root among them. */
export const childUnits = ({ id: own, children }: UBill): UBill[] =>
  (children ?? []).filter(({ id, shortName, fullName }) => id !== own && shortName !== '/' && fullName !== '/');
