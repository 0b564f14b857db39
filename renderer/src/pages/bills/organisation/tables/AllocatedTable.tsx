import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillMoney } from '#common/billRecords.ts';
import { amountsText } from '#page/billParts/aggregate/BillRowsTable.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST_OF_OPENING } from '#page/components/table/pinned.ts';
import { RowDetail } from '#page/components/table/RowDetail.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, useTableModel } from '#page/components/table/useTableModel.ts';

/** What all tables of an allocated bill are given alike. */
export interface AllocatedTableFrame {
  /** Before the search. */
  leading?: ReactNode;
  /** Absent where a table around it loads. */
  onRefresh?: (() => Promise<unknown>) | undefined;
  refreshing?: boolean | undefined;
  /** There is no room for details. */
  compact?: boolean;
  /** Columns get no more than they need. */
  tight?: boolean;
}

interface AllocatedTableProps<Row extends object> extends AllocatedTableFrame {
  rows: Row[];
  /** Those before the money. They must keep their identity. */
  columns: TableColumnDef<Row>[];
  /** Serve the filters alone. */
  hiddenColumns?: readonly string[];
  idOf: (row: Row) => string;
  moneyOf: (row: Row) => Partial<BillMoney> & { noData?: boolean };
  /** What the search looks in, beside the amounts. */
  textOf: (row: Row) => string;
  canExpand?: (row: Row) => boolean;
  renderDetail: (row: Row) => ReactNode;
  currency: string;
  /** Shows the change since the period before. */
  withChange: boolean;
  /** Puts something around an amount. */
  wrap?: ((column: string, cell: ReactNode, row: Row) => ReactNode) | undefined;
  /** Lets the user hide columns. */
  columnMenu?: boolean;
  searchPlaceholder?: string;
  empty: string;
}

const PAGE_SIZES = [20, 50];

/** Parts of an allocated bill, each of which opens into how its cost came about. */
export function AllocatedTable<Row extends object>(props: AllocatedTableProps<Row>) {
  const { rows, columns, hiddenColumns = [], idOf, moneyOf, textOf, renderDetail, currency, withChange } = props;
  const { canExpand = () => true, compact = false, tight = false, columnMenu = false, wrap, onRefresh } = props;
  const { t } = useTranslation('bills');
  const all = useMemo(
    () => [
      expandColumn<Row>(),
      ...columns,
      ...moneyColumns<Row>({
        t,
        currency,
        moneyOf,
        withChange,
        roomy: !tight,
        signedCoupon: true,
        wrap,
        meta: { payment: tight ? PINNED_LAST_OF_OPENING : {} },
      }),
    ],
    [t, columns, currency, moneyOf, withChange, tight, wrap],
  );
  const table = useTableModel<Row>({
    keptAs: columns[0]?.id,
    data: rows,
    columns: all,
    initialState: {
      pagination: { pageIndex: 0, pageSize: PAGE_SIZES[0]! },
      sorting: [{ id: 'payment', desc: true }],
      columnVisibility: Object.fromEntries(hiddenColumns.map(id => [id, false])),
    },
    getRowId: idOf,
    getRowCanExpand: ({ original }) => !compact && !moneyOf(original).noData && canExpand(original),
    globalFilterFn: searchFilterFn<Row>(row => `${textOf(row)}\n${amountsText(moneyOf(row))}`),
    // One column stands for the row's own text.
    getColumnCanGlobalFilter: ({ id }) => id === 'payment',
  });
  return (
    <DataTable
      table={table}
      toolbar
      toolbarLeading={props.leading}
      enableSorting
      enableColumnVisibility={columnMenu}
      enableFilters={hiddenColumns.length > 0}
      fixedLayout
      emptyMessage={props.empty}
      searchPlaceholder={props.searchPlaceholder}
      onRefresh={onRefresh}
      refreshing={props.refreshing}
      onRowClick={row => row.getCanExpand() && row.toggleExpanded()}
      renderDetailPanel={({ row }) => <RowDetail>{renderDetail(row.original)}</RowDetail>}
      footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
    />
  );
}
