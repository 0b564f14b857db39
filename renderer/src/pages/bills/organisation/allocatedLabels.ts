import type { BillGroup, MountPoint, UBill, UBillAccount } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { acctKey } from '#common/mergeBills.ts';

/** Words for what has no name of its own. */
export interface AllocationWords {
  /** An account that reaches the organisation through a mount. */
  mounted: string;
  /** What is allocated resource by resource. */
  byResource: string;
}

/** What a group of an allocated account is called. An account that is allocated by resource has one alone, "total". */
export function allocatedGroupLabel(
  { isResourceMapping }: Pick<UBillAccount, 'isResourceMapping'>,
  { groupKey }: Pick<BillGroup, 'groupKey'>,
  byResource: string,
): string {
  const label = groupKeyLabel(groupKey);
  return isResourceMapping && label === 'total' ? byResource : label;
}

/** The groups of an account under their labels. Several cost centres may each have a part of one. */
export function groupsOfAccount<Group extends Pick<BillGroup, 'groupKey'>>(
  account: Pick<UBillAccount, 'isResourceMapping'>,
  groups: readonly Group[],
  byResource: string,
): { label: string; name: string; parts: Group[] }[] {
  return Array.from(
    Map.groupBy(groups, group => allocatedGroupLabel(account, group, byResource)),
    ([label, parts]) => ({ label, name: parts[0]!.groupKey.desc || label, parts }),
  );
}

export const mountName = ({ nameOverride, domainNameRemote }: MountPoint, mounted: string): string =>
  nameOverride || domainNameRemote || mounted;

export function allocatedAccountLabel({ accountId, accountName, mountPoint }: UBillAccount, mounted: string): string {
  const name = accountName || accountId;
  return mountPoint ? `${name} · ${mountName(mountPoint, mounted)}` : name;
}

export const unitLabel = ({ id, shortName, fullName }: Pick<UBill, 'id' | 'shortName' | 'fullName'>): string =>
  shortName || fullName || id;

/** What each of them is called in a list: one may have been deleted and made anew within a range. */
export const unitNames = (units: readonly UBill[]): Map<string, string> =>
  distinctNames(units.map(unit => ({ id: unit.id, name: unitLabel(unit) })));

/**
 * Accounts under names that tell them apart, also where several cost centres of one organisation are mounted. Those that
 * share one get their id behind it, and a number if that is the same, too.
 */
export function accountLabels(accounts: readonly UBillAccount[], mounted: string): Map<string, UBillAccount> {
  const shared = Map.groupBy(accounts, account => allocatedAccountLabel(account, mounted));
  const found = new Map<string, UBillAccount>();
  for (const account of accounts) {
    const { accountId, mountPoint } = account;
    const label = allocatedAccountLabel(account, mounted);
    const place = [mountPoint?.unitNameRemote?.replace(/^\//, ''), accountId].filter(Boolean).join(' · ');
    const name = shared.get(label)!.length > 1 ? `${label} (${place})` : label;
    let distinct = name;
    for (let count = 2; found.has(distinct); count++) distinct = `${name} (${count})`;
    found.set(distinct, account);
  }
  return found;
}

/** Tells how each account is called in a list of them. */
export function namesInList(accounts: readonly UBillAccount[], mounted: string): (account: UBillAccount) => string {
  const names = new Map(Array.from(accountLabels(accounts, mounted), ([label, account]) => [acctKey(account), label]));
  return account => names.get(acctKey(account)) ?? allocatedAccountLabel(account, mounted);
}
