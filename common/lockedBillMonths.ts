import type { ProvAccount } from './accountRecords.ts';
import type { TimePeriod } from './billRecords.ts';
import { bucketsOf } from './segments.ts';

type Locks = Pick<ProvAccount, 'locked' | 'billLockMonthly'>;

/** Of some months (YYYY-MM) those whose bills no sync changes. */
export const lockedBillMonths = ({ locked, billLockMonthly }: Locks, months: TimePeriod): string[] =>
  bucketsOf(months, 'monthly').filter(month => locked || billLockMonthly?.includes(month));

/** The same of several accounts, by their names; empty where nothing is locked. */
export const lockedBills = (accounts: readonly (Locks & Pick<ProvAccount, 'name'>)[], months: TimePeriod): string =>
  accounts
    .flatMap(account => {
      const locked = lockedBillMonths(account, months);
      return locked.length > 0 ? `${account.name} (${locked.join(', ')})` : [];
    })
    .join(', ');
