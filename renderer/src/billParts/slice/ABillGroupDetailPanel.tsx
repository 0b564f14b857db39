/*
 * Turns one group of a bill into the input of the slice tabs, passing its key on both as their
 * filter and as the start of the drill.
 */
import type { ReactNode } from 'react';
import type { ABill, BillDetailRow, BillFilters, BillGroup } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { BillSliceTabs } from './BillSliceTabs.tsx';
import type { DrillAccount } from './DrillAccount.ts';

interface ABillGroupDetailPanelProps extends BillFilters {
  accountId: string;
  accountType: string;
  groupBy: string;
  group: BillGroup;
  abill: ABill;
  currency: string;
  /** Stands above the open tab. */
  actions?: ReactNode;
  /** Drills over these accounts at once. */
  drillAccounts?: readonly DrillAccount[];
}

/**
 * One array for all renders, since a new one each time would look like changed rows to anything
 * that compares by reference.
 */
const NO_ROWS: BillDetailRow[] = [];

/** One group of a bill from all sides. */
export function ABillGroupDetailPanel({ group, ...slice }: ABillGroupDetailPanelProps) {
  // A group without a key is passed on with an empty one, not as absent, which would mean the
  // whole bill.
  const key = group.groupKey?.key ?? '';
  const drill = {
    rows: group.rows ?? NO_ROWS,
    baseGroupBy: slice.groupBy,
    baseGroupKey: key,
    baseLabel: groupKeyLabel(group.groupKey),
  };
  return <BillSliceTabs {...slice} groupKey={key} drill={drill} />;
}
