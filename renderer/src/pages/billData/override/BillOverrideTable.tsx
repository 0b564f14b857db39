import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { DimensionFilter } from '#common/billRecords.ts';
import type { BillOverrideRow } from '#page/api/AccountService.ts';
import { Button } from '#page/components/Button.tsx';
import { NO_NUMBER } from '#page/components/NumberInput.tsx';
import { reportBadNumber } from '#page/components/reportBadNumber.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { useToast } from '#page/components/useToast.tsx';
import { labelled } from '#page/config/labelled.ts';
import { DraftContext, OverrideInput, RemoveOverride } from './OverrideCells.tsx';
import { groupName, groupOf, overrideText } from './overrideDraft.ts';
import { useOverrides } from './useOverrides.ts';

interface BillOverrideTableProps {
  account: ProvAccount;
  /** YYYY-MM. */
  month: string;
  groupBy: string;
  filterDimensions: DimensionFilter[];
  filterTags: DimensionFilter | undefined;
}

const column = tableColumns<BillOverrideRow>();
const PAGE_SIZES = [10, 20, 30, 50];

const WIDE: Record<string, boolean> = {};
const COMPACT: Record<string, boolean> = { discount: false, invoice: false, coupon: false };

export function BillOverrideTable({ account, month, groupBy, filterDimensions, filterTags }: BillOverrideTableProps) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const { ref, compact } = useOverflowMode(760);
  const includes = buildBillIncludes(filterDimensions, filterTags);
  const { read, rows, draft, change, count, save, saving } = useOverrides(account.id, month, groupBy, includes);
  const nameOf = useCallback((row: BillOverrideRow) => groupName(row, groupBy, account.type), [groupBy, account.type]);

  const columns = useMemo(
    (): TableColumnDef<BillOverrideRow>[] => [
      column.accessor(nameOf, {
        id: 'group',
        header: t('management.group'),
        enableHiding: false,
        cell: ({ getValue, row: { original } }) => (
          <TwoLines first={getValue()} second={original.origin.groupKey.desc} />
        ),
      }),
      ...moneyColumns<BillOverrideRow>({
        t,
        currency: account.currency,
        moneyOf: row => row.origin,
        withChange: (_, id) => id === 'payment' && !compact,
      }),
      column.display({
        id: 'override',
        header: t('management.overrideHeader'),
        enableHiding: false,
        size: 170,
        meta: { align: 'right' },
        cell: ({ row }) => <OverrideInput row={row.original} name={nameOf(row.original)} />,
      }),
      column.display({
        id: 'delete',
        header: '',
        enableHiding: false,
        size: 52,
        meta: { align: 'right' },
        cell: ({ row }) => <RemoveOverride row={row.original} />,
      }),
    ],
    [t, nameOf, account.currency, compact],
  );
  const [columnVisibility, setColumnVisibility] = useKeyedState(compact, compact ? COMPACT : WIDE);
  const table = useTableModel({
    data: rows,
    columns,
    getRowId: groupOf,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
    state: { columnVisibility },
    onColumnVisibilityChange: change =>
      setColumnVisibility(typeof change === 'function' ? change(columnVisibility) : change),
    globalFilterFn: useMemo(
      () => searchFilterFn<BillOverrideRow>(row => `${nameOf(row)} ${row.origin.groupKey.desc ?? ''}`),
      [nameOf],
    ),
    getColumnCanGlobalFilter: ({ id }) => id === 'group',
  });
  /** Turns to an amount that is no number and was left on another page. */
  const showBadRow = () => {
    const bad = rows.find(row => overrideText(row, draft) === NO_NUMBER);
    if (!bad) return false;
    const place = table.getPrePaginatedRowModel().rows.findIndex(({ id }) => id === groupOf(bad));
    if (place >= 0) table.setPageIndex(Math.floor(place / table.state.pagination.pageSize));
    toast.error(labelled(nameOf(bad), t('management.rawBill.amountInvalid')));
    return true;
  };
  return (
    <DraftContext value={{ draft, edit: (group, text) => change({ [group]: text }) }}>
      <div ref={ref} data-overrides className="min-w-0 rounded-card border border-border bg-card">
        <DataTable
          table={table}
          toolbar
          enableSorting
          loading={read.loading}
          error={read.cause}
          emptyMessage={t('management.noData')}
          searchPlaceholder={t('management.searchGroups')}
          onRefresh={read.refresh}
          refreshing={read.refreshing}
          refreshSuccessMessage={t('management.refreshSuccess')}
          toolbarExtra={
            <>
              {count > 0 && (
                <span className="tnum mr-2 ml-1 text-caption text-warning">
                  {t('management.changedCount', { count })}
                </span>
              )}
              <Button
                size="sm"
                variant={count > 0 ? 'default' : 'outline'}
                disabled={count === 0 || saving}
                onClick={event => {
                  const list = event.currentTarget.closest('[data-overrides]');
                  if (!(list && reportBadNumber(list)) && !showBadRow()) void save();
                }}
              >
                {t(saving ? 'management.saving' : 'management.save')}
              </Button>
            </>
          }
          footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
        />
      </div>
    </DraftContext>
  );
}
