import type { ProvAccount } from './accountRecords.ts';
import type { TimePeriod } from './billRecords.ts';
import { bucketsOf } from './segments.ts';

/** Of some months (YYYY-MM) those whose bills no sync changes. */
export const lockedBillMonths = (
  { locked, billLockMonthly }: Pick<ProvAccount, 'locked' | 'billLockMonthly'>,
  months: TimePeriod,
): string[] => bucketsOf(months, 'monthly').filter(month => locked || billLockMonthly?.includes(month));
