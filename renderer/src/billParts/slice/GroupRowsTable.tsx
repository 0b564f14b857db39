/*
 * Builds a searchable, sortable, paged table from detail rows. Its columns are the dimensions that
 * the first row names, followed by the amounts. The width watched through `ref` decides whether
 * the table is compact, and this together with the dimension names decides which columns start
 * hidden. What the user then shows or hides stays in state until one of the two changes.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillDetailRow } from '#common/billRecords.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { dimensionColumns } from '#page/components/table/dimensionColumns.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';

interface GroupRowsTableProps {
  rows: readonly BillDetailRow[];
  currency: string;
  accountType: string;
  /** Whether rows can be compared with the period before. Those that are summed over several periods can't. */
  compared: boolean;
  /** Loads the rows anew. It has failed when it rejects or answers false. */
  onRefresh?: (() => Promise<unknown>) | undefined;
  refreshing?: boolean | undefined;
  loading?: boolean | undefined;
  error?: string | null | undefined;
}

const COMPACT_BELOW = 760;
const HIDDEN_WHILE_COMPACT = ['discount', 'invoice', 'coupon'];
const DIM = 'dim-';

/**
 * A row is searched by the key and description of all its dimensions, so a hidden dimension column
 * can still be found by its text. Key "vm" with description "Compute" gives "vm Compute".
 */
const search = searchFilterFn<BillDetailRow>(({ dims }) =>
  (dims ?? []).map(({ groupKey }) => `${groupKey?.key ?? ''} ${groupKey?.desc ?? ''}`).join(' '),
);

/** The rows under a bill or a group: one for each combination of dimension values. */
export function GroupRowsTable({
  rows,
  currency,
  accountType,
  compared,
  onRefresh,
  refreshing,
  loading,
  error,
}: GroupRowsTableProps) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);
  const data = useMemo(() => [...rows], [rows]);
  // As a string the names compare by value, so new rows with the same dimensions don't rebuild the
  // columns. Without rows it is "[]".
  const dims = JSON.stringify((rows[0]?.dims ?? []).map(({ groupBy }) => groupBy));

  const columns = useMemo(
    () => [
      ...dimensionColumns<BillDetailRow>({
        names: JSON.parse(dims) as string[],
        prefix: DIM,
        dimsOf: row => row.dims,
        accountTypeOf: () => accountType,
        sortable: false,
      }),
      ...moneyColumns<BillDetailRow>({
        t,
        currency,
        moneyOf: row => ({ ...row, currency }),
        withChange: compared && !compact,
        meta: { invoice: { filterVariant: 'range' }, payment: { filterVariant: 'range', ...PINNED_LAST } },
      }),
    ],
    [t, dims, currency, accountType, compared, compact],
  );

  const [visibility, setVisibility] = useState<Record<string, boolean>>({});
  const layout = `${compact} ${dims}`;
  const [shownLayout, setShownLayout] = useState('');
  // Setting state while rendering makes React render again at once, and the comparison ends that
  // after one pass. The initial '' equals no layout, so the first render comes through here too. A
  // compact table over service and region keeps the service column and hides region with the three
  // amounts; a wide one hides nothing.
  if (layout !== shownLayout) {
    setShownLayout(layout);
    const others = columns.flatMap(({ id }) => (id?.startsWith(DIM) ? [id] : [])).slice(1);
    setVisibility(compact ? Object.fromEntries([...HIDDEN_WHILE_COMPACT, ...others].map(id => [id, false])) : {});
  }

  const table = useTableModel({
    data,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 }, sorting: [{ id: 'payment', desc: true }] },
    state: { columnVisibility: visibility },
    onColumnVisibilityChange: setVisibility,
    globalFilterFn: search,
    // The search text comes from the whole row, so testing a single column is enough.
    getColumnCanGlobalFilter: ({ id }) => id === 'payment',
  });
  return (
    <div ref={ref} className="min-w-0 rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableFilters
        enableSorting
        loading={loading}
        error={error}
        emptyMessage={t('detail.noRows')}
        searchPlaceholder={t('detail.searchRows')}
        onRefresh={onRefresh}
        refreshing={refreshing}
        refreshSuccessMessage={t('management.refreshSuccess')}
        footer={<DataTablePagination table={table} />}
      />
    </div>
  );
}
