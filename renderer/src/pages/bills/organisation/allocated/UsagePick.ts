import type { MountPoint } from '#common/billRecords.ts';

/** What a leaf of an organisation's treemap opens: a group of an account, or of a cost centre. */
export interface UsagePick {
  kind: 'account' | 'unit';
  /** Of the account or the cost centre. */
  id: string;
  /** What the chart calls it. */
  name: string;
  /** Provider type. Only accounts have one. */
  accountType?: string | undefined;
  mountPoint?: MountPoint | null | undefined;
  /** "total" for what is allocated by resource. */
  groupKey: string;
  groupLabel?: string | undefined;
  /** The leaf stands for all that the cost centre bears by resource. */
  resourceAllocation?: boolean | undefined;
  /** The accounts of the cost centre that are allocated by resource, as `originOf` tells them apart. */
  resourceOrigins?: readonly string[] | undefined;
  /** By what each of its other accounts is allocated that has the group, by `originOf`. */
  groupBys?: ReadonlyMap<string, readonly (string | undefined)[]>;
  /** What the cost centre bears itself, without those below. */
  itselfOnly?: boolean;
}

/** Whether a cost centre is mounted from another organisation: its id says so. */
export const isMountedUnit = (unitId: string | undefined): boolean => unitId?.startsWith('mount-') ?? false;

/** An account may come on its own and through a mount, and be allocated by resource in one case alone. */
export const originOf = (accountId: string | undefined, isMounted: boolean) => `${accountId ?? ''}|${isMounted}`;
