import { ChevronRight } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import { cn } from '#page/components/classNames.ts';
import { EditDeleteMenu } from '#page/components/EditDeleteMenu.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { PINNED_ACTIONS } from '#page/components/table/pinned.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { ExportIdentity } from './ExportIdentity.tsx';

export type AccountMap = ReadonlyMap<string, ProvAccount>;

interface RowHandlers {
  accountMap: AccountMap;
  onEdit: (config: BillExportConfig) => void;
  onDelete: (config: BillExportConfig) => void;
  onViewAccounts: (config: BillExportConfig) => void;
}

interface ConfigListProps extends RowHandlers {
  configs: readonly BillExportConfig[];
  compact: boolean;
  /** Why the last refresh failed. */
  error: unknown;
  onRetry: () => unknown;
}

const column = tableColumns<BillExportConfig>();

/** The configurations in the engine's order: a table, or a line each where that has no room. */
export function ConfigList({ compact, ...list }: ConfigListProps) {
  return compact ? <ConfigRows {...list} /> : <ConfigTable {...list} />;
}

function ConfigTable({ configs, error, onRetry, ...handlers }: Omit<ConfigListProps, 'compact'>) {
  const data = useMemo(() => [...configs], [configs]);
  const table = useTableModel({
    data,
    columns: useColumns(handlers),
    getRowId: ({ id }) => id,
    enableSorting: false,
    manualPagination: true,
  });
  return <DataTable table={table} fixedLayout error={error} onRetry={onRetry} getRowClassName={() => 'h-13'} />;
}

function useColumns({ accountMap, onEdit, onDelete, onViewAccounts }: RowHandlers) {
  const { t } = useTranslation('bills');
  return useMemo(
    (): TableColumnDef<BillExportConfig>[] => [
      column.accessor('name', {
        header: t('billExport.name'),
        cell: ({ row: { original } }) => (
          <ExportIdentity exportItem={original} second={<span className="font-mono">{original.id}</span>} />
        ),
      }),
      column.accessor('bucket', {
        header: `${t('billExport.bucket')} / ${t('billExport.folderName')}`,
        cell: ({ row: { original } }) => (
          <>
            {original.bucket}
            <span className="text-muted-foreground">{`/${original.folderName ?? ''}`}</span>
          </>
        ),
      }),
      column.accessor('region', { header: t('billExport.region'), size: 140 }),
      column.accessor(({ filePrefix }) => filePrefix || '—', {
        id: 'prefix',
        header: t('billExport.prefix'),
        size: 160,
        cell: ({ getValue }) => (
          <span className="block truncate" title={getValue()}>
            {getValue()}
          </span>
        ),
      }),
      column.accessor(({ accountIds }) => accountIds?.length ?? 0, {
        id: 'accounts',
        header: t('billExport.exportAccounts'),
        cell: ({ row: { original } }) => (
          <AccountsCell
            ids={original.accountIds ?? []}
            accountMap={accountMap}
            onViewAll={() => onViewAccounts(original)}
          />
        ),
      }),
      column.display({
        id: 'actions',
        header: t('billExport.actions'),
        size: 90,
        meta: {
          align: 'right',
          headerClassName: cn(PINNED_ACTIONS.headerClassName, 'last:pr-4'),
          cellClassName: cn(PINNED_ACTIONS.cellClassName, 'pr-3'),
        },
        cell: ({ row: { original } }) => (
          <ConfigActions onEdit={() => onEdit(original)} onDelete={() => onDelete(original)} />
        ),
      }),
    ],
    [t, accountMap, onEdit, onDelete, onViewAccounts],
  );
}

function ConfigActions({ onEdit, onDelete }: { onEdit: () => void; onDelete: () => void }) {
  const { t } = useTranslation('bills');
  return (
    <EditDeleteMenu
      editLabel={t('billExport.editAction')}
      deleteLabel={t('billExport.delete')}
      onEdit={onEdit}
      onDelete={onDelete}
    />
  );
}

interface AccountsCellProps {
  ids: readonly string[];
  accountMap: AccountMap;
  onViewAll: () => void;
}

function AccountsCell({ ids: [first, ...others], accountMap, onViewAll }: AccountsCellProps) {
  const { t } = useTranslation('bills');
  if (first === undefined) return '—';
  const account = accountMap.get(first);
  return (
    <span className="flex min-w-0 items-center gap-2">
      {account ? (
        <>
          <ProviderLogo type={account.type} size="xs" />
          <span className="truncate" title={account.name}>
            {account.name || first}
          </span>
        </>
      ) : (
        <span className="truncate font-mono text-caption" title={first}>
          {first}
        </span>
      )}
      {others.length > 0 && (
        <button
          type="button"
          className="shrink-0 rounded px-1 text-caption text-brand-ink hover:underline"
          onClick={onViewAll}
        >
          {`${t('billExport.viewAll')} +${others.length}`}
        </button>
      )}
    </span>
  );
}

function ConfigRows({ configs, error, onRetry, onEdit, onDelete, onViewAccounts }: Omit<ConfigListProps, 'compact'>) {
  const { t } = useTranslation('bills');
  return (
    <div className="divide-y divide-rule">
      {Boolean(error) && (
        <div className="px-3 py-2">
          <RefreshStatus error={error} onRetry={onRetry} />
        </div>
      )}
      {configs.map(config => (
        <div key={config.id} className="flex items-center gap-1 pr-2">
          <button
            type="button"
            className="min-w-0 flex-1 px-3 py-2 text-left hover:bg-accent/55 focus-visible:-outline-offset-2"
            onClick={() => onEdit(config)}
          >
            <ExportIdentity exportItem={config} />
          </button>
          <button
            type="button"
            title={t('billExport.exportAccounts')}
            className="tnum inline-flex h-8 shrink-0 items-center gap-1 rounded-control px-2 text-muted-on-shell hover:bg-accent hover:text-foreground"
            onClick={() => onViewAccounts(config)}
          >
            {config.accountIds?.length ?? 0}
            <ChevronRight aria-hidden className="size-4" />
          </button>
          <ConfigActions onEdit={() => onEdit(config)} onDelete={() => onDelete(config)} />
        </div>
      ))}
    </div>
  );
}
