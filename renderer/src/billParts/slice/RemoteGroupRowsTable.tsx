/*
 * Works out the period and the filters of one group of a bill, loads its detail rows and passes
 * them with their loading state to GroupRowsTable.
 */
import type { ABill, BillDetailRow, BillFilters } from '#common/billRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { mergeIncludesWithGroup } from '#page/api/mergeIncludesWithGroup.ts';
import { GroupRowsTable } from './GroupRowsTable.tsx';
import { useABillDetailRows } from '#page/api/useABillDetailRows.ts';

interface RemoteGroupRowsTableProps extends BillFilters {
  accountId: string;
  accountType: string;
  abill: Pick<ABill, 'timestamp' | 'span'>;
  groupBy: string;
  /** Absent: the whole bill. "" is a group too, that of all that has no value. */
  groupKey?: string | undefined;
  currency: string;
}

/**
 * One shared array, so the memos in GroupRowsTable see the same rows on each render without data.
 */
const NO_ROWS: BillDetailRow[] = [];

/** The rows of one group of a bill, which bills are loaded without. */
export function RemoteGroupRowsTable({
  accountId,
  accountType,
  abill,
  groupBy,
  groupKey,
  currency,
  filterDimensions,
  filterTags,
}: RemoteGroupRowsTableProps) {
  const { rbacAccessId } = useGrant();
  // An empty bound falls back to the timestamp just as an absent one does.
  const start = abill.span?.start || abill.timestamp;
  const end = abill.span?.end || abill.timestamp;
  const includes = mergeIncludesWithGroup(filterDimensions, filterTags, groupBy, groupKey);
  // A single day such as "2024-05-01" has 10 characters and loads daily; "2024-05" has 7 and loads
  // monthly, as does a range of several periods.
  const display = start === end && start.length > 7 ? 'daily' : 'monthly';
  const req = { groupBy, includes, toCurrency: currency, skipRows: false };
  const { data, loading, refreshing, error, refresh } = useABillDetailRows(
    accountId,
    req,
    start,
    end,
    display,
    rbacAccessId,
  );
  // The key holds what selects the rows, so another group or period mounts a new table and drops
  // the search, page and sorting of the former.
  return (
    <GroupRowsTable
      key={JSON.stringify([accountId, start, end, groupBy, groupKey, currency, includes])}
      rows={data ?? NO_ROWS}
      currency={currency}
      accountType={accountType}
      compared={start === end}
      loading={loading}
      error={error}
      refreshing={refreshing}
      onRefresh={refresh}
    />
  );
}
