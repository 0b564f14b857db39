import { useMemo, useState } from 'react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryProduct, InventoryRows } from '#common/inventoryRecords.ts';
import { Card } from '#page/components/Card.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { DataTableToolbar } from '#page/components/table/DataTableToolbar.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { isNarrowed } from '#page/components/table/isNarrowed.ts';
import { TableStyleContext } from '#page/components/table/tableTexts.ts';
import { type TableColumnDef, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { CompactResourceRow, type CompactRowSpec } from './CompactResourceRow.tsx';
import type { ProductList } from './useProductList.ts';

interface ResourceTableShellProps<Product extends InventoryProduct> {
  list: ProductList<Product>;
  /** Of a product without resources. */
  emptyMessage: string;
  /** Must keep their identity between renders. */
  columns: readonly TableColumnDef<InventoryRows[Product]>[];
  /** Columns that the user has to switch on. */
  defaultHidden?: readonly string[];
  /** Below it, in pixels, the table becomes a list. */
  minWidth?: number;
  getRowClassName?: (row: InventoryRows[Product]) => string | undefined;
  renderDetailPanel: (row: InventoryRows[Product]) => ReactNode;
  renderCompactRow: (row: InventoryRows[Product]) => CompactRowSpec;
}

const PAGE_SIZES = [10, 20, 50, 100];
const NONE: readonly string[] = [];

/** A product's resources, page by page: a table, or a list where that has no room. */
export function ResourceTableShell<Product extends InventoryProduct>({
  list,
  emptyMessage,
  columns,
  defaultHidden = NONE,
  minWidth = 1100,
  getRowClassName,
  renderDetailPanel,
  renderCompactRow,
}: ResourceTableShellProps<Product>) {
  type Row = InventoryRows[Product];
  const { t } = useTranslation('resource');
  const { ref, compact } = useOverflowMode(minWidth);
  const [columnVisibility, setColumnVisibility] = useState(() =>
    Object.fromEntries(defaultHidden.map(id => [id, false])),
  );
  const { rows, total, loading, refreshing, error, refresh, search, setSearch, options } = list;
  const table = useTableModel<Row>({
    data: rows,
    columns: useMemo(() => [expandColumn<Row>(), ...columns], [columns]),
    getRowId: row => row.id,
    getRowCanExpand: () => true,
    manualPagination: true,
    manualSorting: true,
    manualFiltering: true,
    autoResetPageIndex: false,
    pageCount: Math.max(1, Math.ceil(total / options.state.pagination.pageSize)),
    rowCount: total,
    ...options,
    state: { ...options.state, columnVisibility },
    onColumnVisibilityChange: setColumnVisibility,
  });
  const emptyText = isNarrowed(table, search) ? t('common:state.noResults') : emptyMessage;
  const pager = <DataTablePagination table={table} total={total} pageSizeOptions={PAGE_SIZES} />;
  const shown = table.getRowModel().rows;

  function content() {
    if (error && !rows.length) return <QueryErrorState error={error} onRetry={refresh} className="border-0" />;
    if (!compact) {
      return (
        <DataTable
          dense
          table={table}
          loading={loading}
          emptyMessage={emptyText}
          getRowClassName={({ original }) => `h-11 [&>td]:py-1 ${getRowClassName?.(original) ?? ''}`}
          renderDetailPanel={({ row }) => renderDetailPanel(row.original)}
          footer={pager}
        />
      );
    }
    if (shown.length === 0) {
      if (loading) return <LoadingState variant="table" />;
      return <p className="px-4 py-10 text-center text-muted-foreground">{emptyText}</p>;
    }
    return (
      <>
        {shown.map(row => (
          <CompactResourceRow key={row.id} row={row} spec={renderCompactRow(row.original)}>
            {renderDetailPanel(row.original)}
          </CompactResourceRow>
        ))}
        <div className="border-t border-rule px-3 py-2">{pager}</div>
      </>
    );
  }

  return (
    <TableStyleContext value="inventory">
      <Card ref={ref} className="min-w-0 gap-0 py-0">
        <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
          <DataTableToolbar
            table={table}
            enableFilters
            enableSorting
            search={search}
            onSearchChange={setSearch}
            searchPlaceholder={t('server.toolbar.search')}
            onRefresh={refresh}
            refreshing={refreshing}
            refreshSuccessMessage={t('common:state.refreshed')}
          />
        </div>
        {rows.length > 0 && Boolean(error) && (
          <div className="border-b border-rule px-3 py-2">
            <RefreshStatus error={error} onRetry={refresh} />
          </div>
        )}
        {content()}
      </Card>
    </TableStyleContext>
  );
}
