import type { RulesetAccount } from '#page/api/AllocationService.ts';

/** An account of a ruleset as one text: a shared one is another account than the same one of one's own. */
export const accountKey = ({ accountId, rbacAccessId }: RulesetAccount): string => `${accountId}::${rbacAccessId}`;

export function readAccountKey(key: string): RulesetAccount {
  const [accountId = '', rbacAccessId = ''] = key.split('::');
  return { accountId, rbacAccessId };
}
