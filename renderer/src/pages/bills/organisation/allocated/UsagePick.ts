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
  /** The cost centre's accounts that are allocated by resource. */
  resourceAccountIds?: readonly string[] | undefined;
}

/** Whether a cost centre is mounted from another organisation: its id says so. */
export const isMountedUnit = (unitId: string | undefined): boolean => unitId?.startsWith('mount-') ?? false;
