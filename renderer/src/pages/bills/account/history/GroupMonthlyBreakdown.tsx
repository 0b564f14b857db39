import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { TrendGroupRow } from '#common/aggregateUsage.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { trendGroupColumns } from './trendGroupColumns.tsx';

type Point = TrendGroupRow['months'][number];

const column = tableColumns<Point>();
const PAGE_SIZES = [12, 24];
const COMPACT_BELOW = 900;

/** What one group cost in each month or day of the range. */
export function GroupMonthlyBreakdown({ row, currency }: { row: TrendGroupRow; currency: string }) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);
  const columns = useMemo<TableColumnDef<Point>[]>(
    () => [
      column.accessor('month', { header: t('detail.billingCycle'), meta: { cellClassName: 'tnum' } }),
      ...trendGroupColumns<Point>(t, currency, row.payment, compact),
    ],
    [t, currency, row.payment, compact],
  );
  const table = useTableModel({
    data: row.months,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 12 }, sorting: [{ id: 'month', desc: true }] },
    getRowId: point => point.month,
  });
  return (
    <div ref={ref}>
      <DataTable
        table={table}
        toolbar
        enableFilters
        enableSorting
        enableSearch={false}
        enableColumnVisibility={false}
        emptyMessage={t('detail.noHistory')}
        footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
      />
    </div>
  );
}
