import type { BillGroup, BillMoney, UBillAccount } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { acctKey, sumMoney } from '#common/mergeBills.ts';
import { allocatedAccountLabel } from '../allocatedLabels.ts';

export interface DBillGroupRow {
  key: string;
  accountType: string;
  groupBy: string;
  /** All of one account that is allocated by resource. */
  isResourceMapping: boolean;
  /** Only of such a row. */
  accountName: string | undefined;
  name: string;
  desc: string;
  money: BillMoney;
  entries: { accountKey: string; group: BillGroup }[];
}

/** The groups of all accounts, those of one provider and kind together. */
export function groupRows(accounts: readonly UBillAccount[]): DBillGroupRow[] {
  const parts = accounts.flatMap(account =>
    ((!account.noData && account.groups) || []).map(group => ({ account, group, ...idOf(account, group) })),
  );
  return Array.from(
    Map.groupBy(parts, ({ key }) => key),
    ([key, found]) => {
      const { account, group, isResource } = found[0]!;
      return {
        key,
        accountType: account.accountType,
        groupBy: account.groupBy ?? '',
        isResourceMapping: isResource,
        accountName: isResource ? allocatedAccountLabel(account, account.mountPoint?.id ?? '') : undefined,
        name: groupKeyLabel(group.groupKey),
        desc: group.groupKey.desc,
        money: sumMoney(found.map(part => part.group)),
        entries: found.map(part => ({ accountKey: acctKey(part.account), group: part.group })),
      };
    },
  );
}

function idOf(account: UBillAccount, { groupKey }: BillGroup) {
  const { accountType, groupBy = '', isResourceMapping } = account;
  const name = groupKeyLabel(groupKey);
  const isResource = Boolean(isResourceMapping) && name === 'total';
  const key = JSON.stringify([accountType, groupBy, name, isResource ? acctKey(account) : '']);
  return { key, isResource };
}
