import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { MergedGroupRow } from '#common/allocationRows.ts';
import type { UBillAccount } from '#common/billRecords.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { accountRowColumns } from './accountRowColumns.tsx';
import type { AllocationScope } from './AllocationScope.ts';
import { ReadProgress } from './ReadProgress.tsx';
import { chooseRows, useAllocatedRows } from './useAllocatedRows.ts';

interface AccountGroupRowsProps extends AllocationScope {
  account: UBillAccount;
  /** Narrows it to one group of the account. */
  defaultGroupKey?: string | undefined;
  onlyMapped?: boolean | undefined;
}

const NO_ROWS: MergedGroupRow[] = [];

const searchRows = searchFilterFn<MergedGroupRow>(({ unitId, unitName, dims }) =>
  [unitName, unitId, ...(dims ?? []).flatMap(({ groupKey }) => [groupKey.key, groupKey.desc])].join(' '),
);

/** How an account is divided among cost centres, one row for each part. */
export function AccountGroupRows({ account, defaultGroupKey, onlyMapped, ...scope }: AccountGroupRowsProps) {
  const { t } = useTranslation('bills');
  const accounts = useMemo(() => [account], [account]);
  const { data, loading, refreshing, error, refresh, done, total } = useAllocatedRows(accounts, scope);
  const rows = useMemo(
    () => chooseRows(data?.[0] ?? NO_ROWS, account, { defaultGroupKey, onlyMapped }),
    [data, account, defaultGroupKey, onlyMapped],
  );

  const { currency } = scope;
  const compared = total <= 1;
  const dims = rows[0]?.dims;
  const columns = useMemo(() => {
    // The tag's one value says nothing in a column.
    const dimensions = (dims ?? []).filter(
      ({ groupBy, groupKey }) => !(defaultGroupKey && /^v?tag::/.test(groupBy) && groupKey.key === defaultGroupKey),
    );
    return accountRowColumns({
      t,
      dimensions: dimensions.map(({ groupBy }) => groupBy),
      accountType: account.accountType,
      currency,
      compared,
    });
  }, [t, dims, defaultGroupKey, account.accountType, currency, compared]);
  const table = useTableModel<MergedGroupRow>({
    data: rows,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 }, sorting: [{ id: 'payment', desc: true }] },
    globalFilterFn: searchRows,
    getColumnCanGlobalFilter: ({ id }) => id === 'unit',
  });
  return (
    <>
      <ReadProgress loading={loading} done={done} total={total} />
      <div className="min-w-0 overflow-clip rounded-card border border-border bg-card">
        <DataTable
          table={table}
          toolbar
          searchPlaceholder={t('allocation.searchRows')}
          enableSorting
          loading={loading}
          error={error}
          onRefresh={refresh}
          refreshing={refreshing}
          emptyMessage={t('allocation.noData')}
          footer={<DataTablePagination table={table} />}
        />
      </div>
    </>
  );
}
