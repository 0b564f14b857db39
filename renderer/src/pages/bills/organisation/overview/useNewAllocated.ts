import { useTranslation } from 'react-i18next';
import type { UBill } from '#common/billRecords.ts';
import { firstBilled } from '#common/hadBill.ts';
import { monthBefore } from '#common/period.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { newAccounts } from '#page/billParts/aggregate/briefAccounts.ts';
import type { AllocationSource } from '../AllocationSource.ts';
import { useAllocatedBills } from '../useAllocatedDays.ts';

/**
 * The accounts of an organisation or a cost centre whose bills begin in a single month, or within the one before, which stands beside it.
 * `billed`: as the engine gave it, before it is compared by days.
 */
export function useNewAllocated(source: AllocationSource, billed: readonly UBill[]): string[] {
  const { t } = useTranslation('bills');
  const [bill] = billed;
  const month = billed.length === 1 && bill?.timestamp.length === 7 ? bill.timestamp : '';
  const accounts = ((month && bill?.billByAccount) || []).map(({ accountId: id, accountName: name, ...account }) => ({
    ...account,
    id,
    name,
  }));
  const first = firstBilled(accounts, ({ id }) => id);
  const last = month && monthBefore(month);
  const frame = { granularity: 'monthly', timePeriod: { start: last, end: last } } as const;
  // A cost centre that bears a part of an account since this month had none of its bills before, whenever these began: its
  // organisation tells, but not those with whom the cost centre alone is shared.
  const { rbacAccessId } = useGrant();
  const isAsked = first.size > 0 && !(source.unitId && rbacAccessId);
  const whole = { ...source, unitId: undefined };
  const { data } = useAllocatedBills(whole, { ...frame, failed: t('aggregateBrief.coverageFailed') }, isAsked);
  const before = (data ?? []).flatMap(({ billByAccount }) => billByAccount ?? []).map(({ accountId }) => accountId);
  return newAccounts(month, accounts, source.unitId && !data ? [...first] : before);
}
