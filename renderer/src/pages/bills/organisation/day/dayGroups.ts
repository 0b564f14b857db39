import type { Amount, Metric, UBillAccount } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import { groupsOfAccount } from '../allocatedLabels.ts';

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
    .flatMap(account => {
      const { accountId, accountName, groupBy, groups } = account;
      const whole = { ...account, groupKey: { key: groupBy || 'total', desc: accountName || accountId } };
      return groupsOfAccount(account, groups?.length ? groups : [whole], byResource).map(({ label, name, parts }) => ({
        id: `${acctKey(account)} ${label}`,
        account,
        name,
        groupKey: label,
        amount: parts.reduce((sum, part) => sum + (dayAmount(part, metric, forecast)?.onDemand ?? 0), 0),
      }));
    })
    .filter(({ amount }) => amount !== 0)
    .toSorted((one, other) => other.amount - one.amount);
}
