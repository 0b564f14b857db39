import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillMoney } from '#common/billRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { RowDetail } from '#page/components/table/RowDetail.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';

/** What a table of bills lists: accounts, providers or services. */
export interface BillRow {
  id: string;
  /** Shows the provider's logo. */
  type?: string;
  name: string;
  /** Below the name. */
  sub?: string;
  money: Partial<BillMoney>;
  canExpand: boolean;
}

export interface BillsTableProps<Row> {
  accounts: readonly Row[];
  currency: string;
  onRefresh?: () => Promise<unknown>;
  refreshing?: boolean;
}

interface BillRowsTableProps<Row extends BillRow> {
  rows: Row[];
  heading: string;
  currency: string;
  searchPlaceholder?: string;
  empty: string;
  renderDetail: (row: Row) => ReactNode;
  onRefresh?: (() => Promise<unknown>) | undefined;
  refreshing?: boolean | undefined;
  toolbar?: boolean;
  /** What the rows are sorted by at first, largest first. */
  sortBy?: 'payment' | 'name';
}

const PAGE_SIZES = [10, 20, 50];

/** Parts of a bill with what they cost, each of which opens into its details. */
export function BillRowsTable<Row extends BillRow>(props: BillRowsTableProps<Row>) {
  const {
    rows,
    heading,
    currency,
    empty,
    renderDetail,
    onRefresh,
    refreshing,
    toolbar = true,
    sortBy = 'payment',
  } = props;
  const { t } = useTranslation('bills');
  const columns = useMemo<TableColumnDef<Row>[]>(
    () => [
      expandColumn<Row>(),
      tableColumns<Row>().accessor(({ name }) => name, {
        id: 'name',
        header: heading,
        enableHiding: false,
        cell: ({ row: { original } }) => (
          <span className="flex min-w-0 items-center gap-2.5">
            {original.type && <ProviderLogo type={original.type} />}
            <span className="min-w-0">
              <span title={original.name} className="block truncate">
                {original.name || '—'}
              </span>
              {original.sub && <span className="block truncate text-[11px] text-muted-foreground">{original.sub}</span>}
            </span>
          </span>
        ),
      }),
      ...moneyColumns<Row>({ t, currency, moneyOf: ({ money }) => money, roomy: true }),
    ],
    [t, currency, heading],
  );
  const table = useTableModel({
    data: rows,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 }, sorting: [{ id: sortBy, desc: true }] },
    getRowId: ({ id }) => id,
    getRowCanExpand: ({ original }) => original.canExpand,
    globalFilterFn: searchFilterFn<Row>(({ name, sub }) => `${name} ${sub ?? ''}`),
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
  });
  return (
    <DataTable
      table={table}
      toolbar={toolbar}
      enableSorting
      fixedLayout
      emptyMessage={empty}
      searchPlaceholder={props.searchPlaceholder}
      onRefresh={onRefresh}
      refreshing={refreshing}
      onRowClick={row => row.getCanExpand() && row.toggleExpanded()}
      renderDetailPanel={({ row }) => <RowDetail>{renderDetail(row.original)}</RowDetail>}
      footer={
        <DataTablePagination
          table={table}
          pageSizeOptions={PAGE_SIZES}
          total={table.getFilteredRowModel().rows.length}
        />
      }
    />
  );
}
