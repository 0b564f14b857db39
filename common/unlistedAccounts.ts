import type { List, UBillAccount } from './billRecords.ts';
import { isAwaited } from './estimates.ts';
import { acctKey } from './mergeBills.ts';

type Accounts = List<UBillAccount> | null | undefined;

/**
 * An organisation's bill lists the accounts that have one of its month or of the month before. In a month's first weeks nobody has
 * entered the last bill of some yet: what the running month will have cost lacks them, and only `before`, the accounts of the
 * last month, tells.
 */
export function unlistedAccounts(current: Accounts, before: Accounts): UBillAccount[] {
  const listed = new Set((current ?? []).map(acctKey));
  return (before ?? []).filter(account => account.noData && isAwaited(account) && !listed.has(acctKey(account)));
}
