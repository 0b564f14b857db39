import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ResourceBillSummary } from '#common/billRecords.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { type TableColumnDef, useTableModel } from '#page/components/table/useTableModel.ts';
import type { EngineTable } from '#page/components/table/useEngineTable.ts';

interface ResourceTableProps<Row extends ResourceBillSummary> {
  /** What was asked of the engine for these rows. */
  asked: EngineTable;
  rows: Row[] | undefined;
  /** Resources on all pages. */
  total: number | undefined;
  columns: TableColumnDef<Row>[];
  loading: boolean;
  refreshing: boolean;
  error: string | null;
  onRefresh: () => Promise<boolean>;
  emptyMessage: string;
  searchPlaceholder?: string;
  toolbarLeading?: ReactNode;
}

const NO_ROWS: never[] = [];

/** Resources as the engine hands them out, page by page. */
export function ResourceTable<Row extends ResourceBillSummary>({
  asked,
  rows = NO_ROWS,
  total = 0,
  columns,
  searchPlaceholder,
  ...shown
}: ResourceTableProps<Row>) {
  const { t } = useTranslation('bills');
  const table = useTableModel<Row>({
    data: rows,
    columns,
    ...asked.options,
    getRowId: ({ mrn, resourceId }) => `${mrn}-${resourceId}`,
    manualPagination: true,
    manualSorting: true,
    manualFiltering: true,
    rowCount: total,
  });
  return (
    <div className="min-w-0 overflow-clip rounded-card border border-border bg-card">
      <DataTable
        {...shown}
        table={table}
        toolbar
        search={asked.search}
        onSearchChange={asked.setSearch}
        searchPlaceholder={searchPlaceholder ?? t('detail.searchResources')}
        enableFilters
        enableSorting
        footer={<DataTablePagination table={table} total={total} />}
      />
    </div>
  );
}
