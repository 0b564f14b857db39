import { useMemo } from 'react';
import { aggregateABillDetailRows } from '#common/aggregateUsage.ts';
import type { BillDetailRow, BillGroup } from '#common/billRecords.ts';
import { GroupRowsTable } from '../GroupRowsTable.tsx';
import { DrillGroupsTable } from './DrillGroupsTable.tsx';
import { ACCOUNT_DIM } from './drillRows.ts';

interface DrillColumnRowsProps {
  rows: readonly BillDetailRow[] | undefined;
  groups: readonly BillGroup[] | undefined;
  dimId: string;
  currency: string;
  accountType: string;
  /** The bill is that of one period. */
  compared: boolean;
}

/** All rows behind a column, or its values where the engine kept the rows to itself. */
export function DrillColumnRows({ rows, groups, dimId, currency, accountType, compared }: DrillColumnRowsProps) {
  // Those of a range come once for each of its months and days.
  const merged = useMemo(() => {
    const grouped = groups ? [...groups] : [{ groupKey: { key: '', desc: '' }, rows: [...(rows ?? [])] }];
    return aggregateABillDetailRows([{ groups: grouped }], groups && dimId).map(row => ({
      ...row,
      dims: row.dims.filter(({ groupBy }) => groupBy !== ACCOUNT_DIM),
    }));
  }, [rows, groups, dimId]);
  if (merged.length)
    return <GroupRowsTable rows={merged} currency={currency} accountType={accountType} compared={compared} />;
  return <DrillGroupsTable groups={groups ?? []} dimId={dimId} currency={currency} accountType={accountType} />;
}
