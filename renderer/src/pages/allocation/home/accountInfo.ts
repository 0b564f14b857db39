import type { BoundAccount, RulesetAccount } from '#page/api/AllocationService.ts';
import type { AccountBillStatus } from '#page/api/accountBillCalls.ts';
import { accountKey } from '../accountKey.ts';

export type { AccountBillStatus };

/** Names an account and its provider, as far as this month's bills know it. */
export type AccountInfo = (account: RulesetAccount) => AccountBillStatus | undefined;

/** `shared`: the names of shared accounts by their grants, which tell the parts of one account apart. */
export function infoOf(list: readonly AccountBillStatus[], shared: ReadonlyMap<string, string>): AccountInfo {
  const byKey = new Map(
    list.map(entry => {
      const accountName = shared.get(entry.rbacAccessId ?? '') ?? entry.accountName;
      return [statusKey(entry), { ...entry, accountName }];
    }),
  );
  return account => byKey.get(accountKey(account));
}

export const statusKey = ({ accountId, rbacAccessId = '' }: AccountBillStatus) =>
  accountKey({ accountId, rbacAccessId });

export const displayName = (info: AccountInfo, account: RulesetAccount & Pick<BoundAccount, 'accountName'>) =>
  info(account)?.accountName || account.accountName || account.accountId;
