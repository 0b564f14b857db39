import { TriangleAlert } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { cn } from '#page/components/classNames.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { multiSelectListFilterFn } from '#page/components/table/multiSelectFilterFn.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { ToolbarButton } from '#page/components/table/ToolbarButton.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { ActionsCell, dimmed, EnableCell, NameCell, type OverviewRow, ScopeCell } from './ReportCells.tsx';
import { scopeKindLabel, subAccountIds } from './scope/reportScopes.ts';
import { ScheduleText } from './ScheduleText.tsx';

interface SubscriptionTableProps {
  rows: readonly OverviewRow[];
  accounts: Iterable<ProvAccount>;
  loading: boolean;
  read: Pick<AsyncData<unknown>, 'cause' | 'refreshing' | 'refresh'>;
}

const column = tableColumns<OverviewRow>();
/** Pixels that all columns need for whole names. */
const WIDE = 860;
const searched = searchFilterFn<OverviewRow>(({ nf, channel }) => `${nf.name} ${nf.id} ${channel.name}`);

/** All reports, those that no longer hold at the end. */
export function SubscriptionTable({ rows, accounts, loading, read }: SubscriptionTableProps) {
  const { t } = useTranslation('notification');
  const { ref, compact } = useOverflowMode(WIDE);
  const [onlyInvalid, setOnlyInvalid] = useState(false);
  const invalidCount = rows.filter(({ invalidReason }) => invalidReason).length;
  // Without one the button that would switch it off is gone, too.
  const filtering = onlyInvalid && invalidCount > 0;
  const data = useMemo(() => {
    const invalid = rows.filter(({ invalidReason }) => invalidReason);
    return filtering ? invalid : [...rows.filter(({ invalidReason }) => !invalidReason), ...invalid];
  }, [rows, filtering]);

  const table = useTableModel({
    data,
    columns: useColumns(accounts, compact),
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
    state: { columnVisibility: { account: false, channel: false, scope: !compact, schedule: !compact } },
    globalFilterFn: searched,
    // The search reads the whole row, so one column is enough to ask.
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
    getRowId: ({ nf }) => nf.id,
    // Turning a switch must not lead back to the first page.
    autoResetPageIndex: false,
  });
  return (
    <section ref={ref} className="rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        fixedLayout
        enableFilters
        enableSorting
        enableColumnVisibility={false}
        searchPlaceholder={t('searchPlaceholder')}
        onRefresh={read.refresh}
        refreshing={read.refreshing}
        refreshSuccessMessage={t('refreshSuccess')}
        refreshErrorMessage={t('refreshFailed')}
        toolbarExtra={
          invalidCount > 0 && (
            <ToolbarButton
              icon={<TriangleAlert aria-hidden />}
              label={t('invalidOnly')}
              keepLabel
              count={invalidCount}
              aria-pressed={filtering}
              className={cn(
                '[&>span:last-child]:bg-destructive/12 [&>span:last-child]:text-destructive-ink',
                filtering &&
                  'bg-destructive/12 text-destructive-ink hover:bg-destructive/18 hover:text-destructive-ink',
              )}
              onClick={() => setOnlyInvalid(!filtering)}
            />
          )
        }
        loading={loading}
        error={read.cause}
        emptyMessage={t('noSubs')}
        getRowClassName={({ original }) => cn('h-12', original.invalidReason && 'bg-destructive/6')}
        footer={rows.length > 0 && <DataTablePagination table={table} />}
      />
    </section>
  );
}

function useColumns(accounts: Iterable<ProvAccount>, compact: boolean): TableColumnDef<OverviewRow>[] {
  const { t } = useTranslation('notification');
  return useMemo(
    () => [
      column.accessor(({ nf }) => scopeKindLabel(t, nf.type), {
        id: 'scope',
        header: t('scope'),
        enableSorting: false,
        meta: { label: t('scopeKind'), filterVariant: 'multiSelect' },
        cell: ({ row }) => <ScopeCell row={row.original} />,
      }),
      column.accessor(({ nf }) => subAccountIds(nf), {
        id: 'account',
        enableSorting: false,
        filterFn: multiSelectListFilterFn,
        meta: {
          label: t('account'),
          filterVariant: 'multiSelect',
          filterOptions: [...accounts]
            .map(({ id, name }) => ({ value: id, label: name }))
            .sort((one, other) => one.label.localeCompare(other.label)),
        },
      }),
      column.accessor(({ nf }) => nf.name, {
        id: 'name',
        header: t('name'),
        cell: ({ row }) => <NameCell row={row.original} compact={compact} />,
      }),
      column.accessor(({ channel }) => t(channel.type), {
        id: 'channel',
        enableSorting: false,
        meta: { label: t('channel'), filterVariant: 'multiSelect' },
      }),
      column.display({
        id: 'schedule',
        header: t('schedule'),
        size: 230,
        cell: ({ row }) => (
          <div className={cn(dimmed(row.original))}>
            <ScheduleText spec={row.original.nf.spec} />
          </div>
        ),
      }),
      column.display({
        id: 'enable',
        header: t('enable'),
        size: 100,
        meta: { align: 'center' },
        cell: ({ row }) => <EnableCell row={row.original} />,
      }),
      column.display({
        id: 'actions',
        header: t('actions'),
        size: 90,
        meta: { align: 'right', headerClassName: 'last:pr-4', cellClassName: 'pr-2.5' },
        cell: ({ row }) => <ActionsCell row={row.original} />,
      }),
    ],
    [t, accounts, compact],
  );
}
