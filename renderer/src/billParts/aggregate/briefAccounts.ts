import type { Metric, UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { firstBilled } from '#common/hadBill.ts';
import { acctKey } from '#common/mergeBills.ts';
import { monthBefore } from '#common/period.ts';
import type { BriefAccount } from './BriefAccount.ts';

/** What a brief reads of a bill; `payment` is the metric shown. */
export const briefAccounts = (bill: UBill, metric: Metric): BriefAccount[] =>
  (bill.billByAccount ?? []).map(account => ({
    id: acctKey(account),
    accountId: account.accountId,
    name: account.accountName || account.accountId,
    type: account.accountType,
    timestamp: bill.timestamp,
    noData: Boolean(bill.noData || account.noData),
    isCutByLock: account.isCutByLock,
    isPreviousCut: account.isPreviousCut,
    billedSince: account.billedSince,
    isUnentered: account.isUnentered,
    payment: account[metric],
    invoice: account.invoice,
  }));

/** Nothing is posted where no account has anything. */
export const withNoData = (bill: UBill): UBill => ({
  ...bill,
  noData: Boolean(bill.noData) || !(bill.billByAccount ?? []).some(({ noData }) => !noData),
});

type NewAccount = Parameters<typeof firstBilled>[0][number] & { id: string; name: string };

/**
 * The accounts that the month before a single one lacks, or of which it has only the last days, each with the month in which its
 * bills begin. One that merely cost nothing then is among those that are `listedBefore`.
 */
export function newAccounts(month: string, accounts: readonly NewAccount[], listedBefore: readonly string[]): string[] {
  // Before the first bill of all there is nothing to compare with.
  if (listedBefore.length === 0) return [];
  const names = distinctNames(accounts);
  const isBegunBefore = (id: string) => accounts.some(account => account.id === id && account.isPreviousBegun);
  return [...firstBilled(accounts, ({ id }) => id)].flatMap(id => {
    if (isBegunBefore(id)) return `${names.get(id)} (${monthBefore(month)})`;
    return listedBefore.includes(id) ? [] : `${names.get(id)} (${month})`;
  });
}
