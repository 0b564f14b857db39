import type { PaymentAmounts } from '#common/billRecords.ts';
import { monthEnd, monthStart } from '#common/period.ts';
import type { BriefAccount } from './BriefAccount.ts';

/** What the current month's own bill expects it to cost. Null for any other period, and while an account is missing. */
export function backendMonthEstimate(
  { est }: PaymentAmounts,
  start: string,
  end: string,
  asOf: string,
  accounts: readonly Pick<BriefAccount, 'noData' | 'payment'>[] = [],
): number | null {
  if (start !== monthStart(asOf) || end !== monthEnd(asOf)) return null;
  const isMissing = accounts.some(({ noData, payment }) => noData && !isAmount(payment.est?.total, 'positive'));
  return !isMissing && isAmount(est?.total) ? est!.total : null;
}

const isAmount = (value: number | undefined, positive?: 'positive') =>
  value !== undefined && Number.isFinite(value) && (positive ? value > 0 : value >= 0);
