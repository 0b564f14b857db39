import { useTranslation } from 'react-i18next';
import type { UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { firstBilled } from '#common/hadBill.ts';
import { monthBefore } from '#common/period.ts';
import type { AllocationSource } from '../AllocationSource.ts';
import { useAllocatedBills } from '../useAllocatedDays.ts';

/**
 * The accounts of an organisation whose bills begin in a single month, each with it: the one before, which stands beside it, lacks
 * them. One that merely cost nothing then is listed there. `billed`: as the engine gave it, before it is compared by days.
 */
export function useNewAllocated(source: AllocationSource, billed: readonly UBill[]): string[] {
  const { t } = useTranslation('bills');
  const [bill] = billed;
  // A cost centre has an account's bills since it bears a part of them, whenever the account's own began.
  const month = billed.length === 1 && bill?.timestamp.length === 7 && !source.unitId ? bill.timestamp : '';
  const accounts = (month && bill?.billByAccount) || [];
  const first = firstBilled(accounts, ({ accountId }) => accountId);
  const before = month && monthBefore(month);
  const frame = { granularity: 'monthly', timePeriod: { start: before, end: before } } as const;
  const { data } = useAllocatedBills(source, { ...frame, failed: t('aggregateBrief.coverageFailed') }, first.size > 0);
  const known = new Set(data?.flatMap(({ billByAccount }) => billByAccount ?? []).map(({ accountId }) => accountId));
  // Before the first bill of all there is nothing to compare with.
  if (known.size === 0) return [];
  const names = distinctNames(accounts.map(({ accountId: id, accountName: name }) => ({ id, name })));
  return [...first].filter(id => !known.has(id)).map(id => `${names.get(id)} (${month})`);
}
