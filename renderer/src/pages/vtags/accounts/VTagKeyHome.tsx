import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import type { VTagKey } from '#page/api/VtService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useVTagGroups } from '../useVTagGroups.ts';
import { ValuePill } from '../values/marks.tsx';
import { Coverage } from './Coverage.tsx';

const column = tableColumns<ProvAccount>();
const search = searchFilterFn<ProvAccount>(({ name, id }) => `${name} ${id}`);
const NO_ACCOUNTS: ProvAccount[] = [];

/** How far each cloud account has got with a key. */
export function VTagKeyHome({ vTag }: { vTag: VTagKey }) {
  const { t } = useTranslation('vt');
  const accounts = useOwnAccounts();
  const { groups, loading, cause, refresh } = useVTagGroups(vTag.keyId);
  const columns = useMemo(
    (): TableColumnDef<ProvAccount>[] => [
      column.accessor(({ name, id }) => name || id, {
        id: 'account',
        header: t('home.account'),
        cell: ({ row: { original } }) => (
          <span className="flex min-w-0 items-center gap-2.5 py-1.5 leading-4">
            <ProviderLogo type={original.type} />
            <span className="min-w-0">
              <span className="block truncate font-medium">{original.name || original.id}</span>
              <span className="block truncate font-mono text-[11px] text-muted-foreground">{original.id}</span>
            </span>
          </span>
        ),
      }),
      column.accessor(({ ext }) => ext?.vtagKeyMode?.[vTag.keyId] ?? 'dim', {
        id: 'mode',
        header: t('home.mode'),
        size: 140,
        cell: ({ getValue }) => (
          <Badge variant="outline">{t(getValue() === 'resource' ? 'modeResource' : 'modeDim')}</Badge>
        ),
      }),
      column.display({
        id: 'coverage',
        header: t('home.coverage'),
        size: 260,
        cell: ({ row }) => <Coverage keyId={vTag.keyId} accountId={row.original.id} />,
      }),
      column.display({
        id: 'used',
        header: t('home.used'),
        size: 380,
        cell: ({ row }) => {
          const used = vTag.values?.filter(({ id }) =>
            groups?.some(({ accountId, valId }) => accountId === row.original.id && valId === id),
          );
          if (!groups) return null;
          if (!used?.length) return '–';
          return (
            <span className="flex flex-wrap gap-1 py-1">
              {used.map(({ id, value }) => (
                <ValuePill key={id} values={vTag.values ?? []} valueId={id} label={value} />
              ))}
            </span>
          );
        },
      }),
    ],
    [t, vTag, groups],
  );
  const table = useTableModel({
    data: accounts.data?.data?.accountList ?? NO_ACCOUNTS,
    columns,
    getRowId: ({ id }) => id,
    initialState: { pagination: { pageIndex: 0, pageSize: 20 } },
    globalFilterFn: search,
    getColumnCanGlobalFilter: ({ id }) => id === 'account',
  });
  if (accounts.loading || loading) return <LoadingState variant="table" label={t('loading')} />;
  if (!accounts.data) return <QueryErrorState error={accounts.cause} onRetry={accounts.refresh} />;
  if (!groups) return <QueryErrorState error={cause} onRetry={refresh} />;
  const found = table.getFilteredRowModel().rows.length;
  return (
    <div className="rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableColumnVisibility={false}
        searchPlaceholder={t('home.search')}
        error={accounts.error ?? (cause && t('loadFailed'))}
        onRefresh={async () => (await Promise.all([accounts.refresh(), refresh()])).every(Boolean)}
        footer={found > 0 && <DataTablePagination table={table} total={found} />}
      />
    </div>
  );
}
