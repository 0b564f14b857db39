import type { RulesetAccount } from '#page/api/AllocationService.ts';
import type { AccountBillStatus } from '#page/api/accountBillCalls.ts';
import { accountKey } from '../accountKey.ts';

export type { AccountBillStatus };

/** Names an account and its provider, as far as this month's bills know it. */
export type AccountInfo = (account: RulesetAccount) => AccountBillStatus | undefined;

export function infoOf(list: readonly AccountBillStatus[]): AccountInfo {
  const byKey = new Map(list.map(entry => [statusKey(entry), entry]));
  return account => byKey.get(accountKey(account));
}

export const statusKey = ({ accountId, rbacAccessId = '' }: AccountBillStatus) =>
  accountKey({ accountId, rbacAccessId });

export const displayName = (info: AccountInfo, account: RulesetAccount) =>
  info(account)?.accountName || account.accountId;
