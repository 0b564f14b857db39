import type { Amount, Metric, UBillAccount } from '#common/billRecords.ts';
import { allocatedGroupLabel } from '../allocatedLabels.ts';

type Money = Pick<UBillAccount, Metric>;

/** What a record cost on a day, or is expected to. */
export function dayAmount(record: Money, metric: Metric, forecast: boolean): Amount | undefined {
  const { est, curr } = record[metric];
  return (forecast && est) || curr;
}

export interface DayGroup {
  id: string;
  account: UBillAccount;
  name: string;
  groupKey: string;
  amount: number;
}

/** What each group of each account cost on demand, the largest first. An account without groups counts as one. */
export function dayGroups(
  accounts: readonly UBillAccount[],
  { metric, forecast, byResource }: { metric: Metric; forecast: boolean; byResource: string },
): DayGroup[] {
  return accounts
    .flatMap((account, place) => {
      const { accountId, accountName, groupBy, groups } = account;
      const own = { groupKey: { key: groupBy || 'total', desc: accountName || accountId }, ...account };
      return (groups?.length ? groups : [own]).map((group, index) => ({
        id: `${place} ${index}`,
        account,
        name: group.groupKey.desc || allocatedGroupLabel(account, group, byResource),
        groupKey: allocatedGroupLabel(account, group, byResource),
        amount: dayAmount(group, metric, forecast)?.onDemand ?? 0,
      }));
    })
    .filter(({ amount }) => amount !== 0)
    .toSorted((one, other) => other.amount - one.amount);
}
