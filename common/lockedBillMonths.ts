import type { ProvAccount } from './accountRecords.ts';
import type { TimePeriod } from './billRecords.ts';
import { distinctNames } from './distinctNames.ts';
import { bucketsOf } from './segments.ts';

type Locks = Pick<ProvAccount, 'locked' | 'billLockMonthly'>;

/** Of some months (YYYY-MM) those whose bills no sync changes. */
export const lockedBillMonths = ({ locked, billLockMonthly }: Locks, months: TimePeriod): string[] =>
  bucketsOf(months, 'monthly').filter(month => locked || billLockMonthly?.includes(month));

/** The same of several accounts, with their names; empty where nothing is locked. */
export function lockedBills(accounts: readonly (Locks & Pick<ProvAccount, 'id' | 'name'>)[], months: TimePeriod) {
  const names = distinctNames(accounts);
  const texts = accounts.flatMap(account => {
    const locked = lockedBillMonths(account, months);
    return locked.length > 0 ? `${names.get(account.id) ?? account.id} (${locked.join(', ')})` : [];
  });
  return texts.join(', ');
}
