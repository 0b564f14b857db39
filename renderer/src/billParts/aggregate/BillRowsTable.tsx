import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillMoney } from '#common/billRecords.ts';
import { discountRate } from '#common/money.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { billTotals } from '#page/components/table/billTotals.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST_OF_OPENING } from '#page/components/table/pinned.ts';
import { RowDetail } from '#page/components/table/RowDetail.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';

/** What a table of bills lists: accounts, providers or services. */
export interface BillRow {
  id: string;
  /** Shows the provider's logo. */
  type?: string;
  name: string;
  /** Below the name. */
  sub?: string;
  money: Partial<BillMoney> & { noData?: boolean };
  canExpand: boolean;
}

export interface BillsTableProps<Row> {
  accounts: readonly Row[];
  currency: string;
  onRefresh?: (() => Promise<unknown>) | undefined;
  refreshing?: boolean | undefined;
  /** Before the search box. */
  toolbarLeading?: ReactNode;
}

interface BillRowsTableProps<Row extends BillRow> {
  rows: Row[];
  heading: string;
  currency: string;
  searchPlaceholder?: string;
  empty: string;
  /** What a row opens into; without it no row opens. */
  renderDetail?: (row: Row) => ReactNode;
  onRefresh?: (() => Promise<unknown>) | undefined;
  refreshing?: boolean | undefined;
  refreshSuccessMessage?: string;
  toolbar?: boolean;
  toolbarLeading?: ReactNode;
  /** What the rows are sorted by at first, largest first. */
  sortBy?: 'payment' | 'name';
  /** The first is the one to begin with. */
  pageSizes?: readonly number[];
  /** The amounts that are compared with the period before. */
  withChange?: boolean | 'payment';
  /** Shows coupons that were taken back, too. */
  signedCoupon?: boolean;
  /** In the place of name and logo. */
  renderName?: (row: Row) => ReactNode;
  /** By what a row is found; by default its name and what stands below. */
  searchText?: (row: Row) => string;
  /** Between the name and the amounts. */
  extraColumns?: TableColumnDef<Row>[];
}

const PAGE_SIZES = [10, 20, 50];
const COMPACT_BELOW = 800;

/** What a search for an amount looks in. */
export function amountsText(money: Partial<BillMoney>): string {
  const { price, coupon, invoice, payment } = billTotals(money);
  const shown = [invoice.curr, coupon, payment.curr].map(amount => amount.toFixed(2));
  return [discountRate(price, invoice.curr), ...shown].join('\n');
}

/** A row is found by its name and by each of its amounts. */
export const nameAndAmounts = ({ name, money }: BillRow): string => `${name}\n${amountsText(money)}`;

/** The same for accounts, which are also known by their ids. */
export const idAndAmounts = (row: BillRow): string => `${row.id}\n${nameAndAmounts(row)}`;

const nameAndSub = ({ name, sub }: BillRow) => `${name} ${sub ?? ''}`;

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
    pageSizes = PAGE_SIZES,
    withChange = true,
    signedCoupon = false,
    renderName,
    searchText = nameAndSub,
    extraColumns,
  } = props;
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);
  const hasDetails = renderDetail !== undefined;
  const columns = useMemo<TableColumnDef<Row>[]>(
    () => [
      ...(hasDetails ? [expandColumn<Row>()] : []),
      tableColumns<Row>().accessor(({ name }) => name, {
        id: 'name',
        header: heading,
        enableHiding: false,
        cell: ({ row: { original } }) =>
          renderName ? (
            renderName(original)
          ) : (
            <span className="flex min-w-0 items-center gap-2.5">
              {original.type && <ProviderLogo type={original.type} size={original.sub ? 'sm' : 'xs'} />}
              <span className="min-w-0">
                <span title={original.name} className="block truncate">
                  {original.name || '—'}
                </span>
                {original.sub && (
                  <span className="block truncate text-[11px] text-muted-foreground">{original.sub}</span>
                )}
              </span>
            </span>
          ),
      }),
      ...(extraColumns ?? []),
      ...moneyColumns<Row>({
        t,
        currency,
        moneyOf: ({ money }) => money,
        withChange: withChange === 'payment' ? (_, column) => column === 'payment' : withChange,
        signedCoupon,
        roomy: !compact,
        meta: { payment: compact ? PINNED_LAST_OF_OPENING : {} },
      }),
    ],
    [t, hasDetails, currency, heading, withChange, signedCoupon, compact, renderName, extraColumns],
  );
  const table = useTableModel({
    keptAs: heading,
    data: rows,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: pageSizes[0]! }, sorting: [{ id: sortBy, desc: true }] },
    getRowId: ({ id }) => id,
    getRowCanExpand: ({ original }) => original.canExpand,
    globalFilterFn: searchFilterFn<Row>(searchText),
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
  });
  return (
    <div ref={ref}>
      <DataTable
        table={table}
        toolbar={toolbar}
        enableSorting
        fixedLayout
        emptyMessage={empty}
        searchPlaceholder={props.searchPlaceholder}
        onRefresh={onRefresh}
        refreshing={refreshing}
        refreshSuccessMessage={props.refreshSuccessMessage}
        toolbarLeading={props.toolbarLeading}
        onRowClick={row => row.getCanExpand() && row.toggleExpanded()}
        renderDetailPanel={renderDetail && (({ row }) => <RowDetail>{renderDetail(row.original)}</RowDetail>)}
        footer={<DataTablePagination table={table} pageSizeOptions={pageSizes} />}
      />
    </div>
  );
}
