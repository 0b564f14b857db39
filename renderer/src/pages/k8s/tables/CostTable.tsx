import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { DataTable, type DataTableProps } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import type { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, type TableModelOptions, useTableModel } from '#page/components/table/useTableModel.ts';

interface CostTableProps<Row extends object> extends Omit<
  DataTableProps<Row>,
  'table' | 'search' | 'toolbar' | 'footer'
> {
  /** Rows and columns must keep their identity between renders. */
  rows: Row[];
  columns: TableColumnDef<Row>[];
  search: ReturnType<typeof searchFilterFn<Row>>;
  /** What the rows are sorted by at first, largest first. */
  sortBy?: string;
  model?: Partial<TableModelOptions<Row>>;
}

/** Any of the Kubernetes tables: searched, sorted and turned page by page without the engine. */
export function CostTable<Row extends object>({
  rows,
  columns,
  search,
  sortBy = 'payment',
  model,
  ...shown
}: CostTableProps<Row>): ReactNode {
  const { t } = useTranslation('k8s');
  const table = useTableModel<Row>({
    data: rows,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 }, sorting: [{ id: sortBy, desc: true }] },
    globalFilterFn: search,
    // Each row is looked at once, by its whole text.
    getColumnCanGlobalFilter: ({ id }) => id === 'payment',
    ...model,
  });
  return (
    <DataTable
      table={table}
      toolbar
      enableSorting
      enableFilters
      emptyMessage={t('table.empty')}
      {...shown}
      footer={<DataTablePagination table={table} />}
    />
  );
}
