import { ChevronRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import type { BoundAccount } from '#page/api/AllocationService.ts';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { providerName } from '#page/config/providers.ts';
import { accountKey } from '../accountKey.ts';
import { basisLabel } from '../basis/basisLabel.ts';
import { BasisMenu } from '../basis/BasisMenu.tsx';
import { type AccountInfo, displayName } from './accountInfo.ts';
import { type RowProgress, useAccountProgress } from './useAccountProgress.ts';

interface BoundAccountTableProps {
  domainId: string;
  rulesetId: string;
  bound: readonly BoundAccount[];
  info: AccountInfo;
  loading: boolean;
  error: unknown;
  onOpen: (account: BoundAccount) => void;
  onLeave: (account: BoundAccount) => void;
  onRefresh: () => Promise<unknown>;
}

interface AccountRow {
  account: BoundAccount;
  name: string;
  type: string | undefined;
  progress: RowProgress;
}

const column = tableColumns<AccountRow>();
const FIRST_PAGE = { pagination: { pageIndex: 0, pageSize: 20 } };

/** The accounts that a ruleset divides. */
export function BoundAccountTable({
  domainId,
  rulesetId,
  bound,
  info,
  loading,
  error,
  onOpen,
  onLeave,
  onRefresh,
}: BoundAccountTableProps) {
  const { t } = useTranslation('bills');
  const [search, setSearch] = useState('');
  const { progress, failure } = useAccountProgress(domainId, rulesetId, bound);
  const data = useMemo(() => {
    const query = search.trim().toLowerCase();
    return bound
      .map((account, index): AccountRow => {
        const type = info(account)?.accountType;
        return { account, name: displayName(info, account), type, progress: progress[index]! };
      })
      .filter(({ account, name, type }) =>
        [name, account.accountId, type, type && providerName(type)].join(' ').toLowerCase().includes(query),
      );
  }, [bound, info, progress, search]);

  const columns = useMemo(
    (): TableColumnDef<AccountRow>[] => [
      column.accessor('name', {
        header: t('allocation.edit.colAccount'),
        cell: ({ row: { original } }) => (
          <Identity mark={<ProviderLogo type={original.type} />} name={original.name} id={original.account.accountId} />
        ),
      }),
      column.accessor(({ account }) => basisLabel(t, account), {
        id: 'mode',
        header: t('allocation.edit.colMode'),
        meta: { headerClassName: '@min-[860px]:min-w-80' },
        cell: ({ row: { original } }) => (
          <span className="-ml-2 flex">
            <BasisMenu domainId={domainId} rulesetId={rulesetId} account={original.account} />
          </span>
        ),
      }),
      column.accessor(({ progress: { percent } }) => percent ?? -1, {
        id: 'progress',
        header: t('allocation.edit.colProgress'),
        meta: { headerClassName: 'min-w-52 @min-[860px]:min-w-90' },
        cell: ({ row: { original } }) => <ProgressCell {...original.progress} />,
      }),
      column.display({
        id: 'action',
        enableSorting: false,
        meta: { align: 'right' },
        cell: ({ row: { original } }) => (
          <span className="relative flex items-center justify-end" data-no-row-click="">
            <button
              type="button"
              className="absolute right-full mr-1 rounded px-1 text-destructive opacity-0 group-hover/account:opacity-100 hover:underline focus-visible:opacity-100"
              onClick={() => onLeave(original.account)}
            >
              {t('allocation.edit.leave')}
            </button>
            <IconButton label={t('allocation.edit.open')} onClick={() => onOpen(original.account)}>
              <ChevronRight aria-hidden />
            </IconButton>
          </span>
        ),
      }),
    ],
    [t, domainId, rulesetId, onLeave, onOpen],
  );
  const table = useTableModel({
    data,
    columns,
    initialState: FIRST_PAGE,
    getRowId: ({ account }) => accountKey(account),
  });
  return (
    <div className="overflow-clip rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableSorting
        enableColumnVisibility={false}
        search={search}
        onSearchChange={setSearch}
        searchPlaceholder={t('allocation.searchAccounts')}
        onRefresh={onRefresh}
        loading={loading && bound.length === 0}
        error={error ?? failure}
        emptyMessage={t('allocation.edit.noAccounts')}
        getRowClassName={() => 'group/account h-11'}
        onRowClick={row => onOpen(row.original.account)}
        footer={table.getPageCount() > 1 && <DataTablePagination table={table} />}
      />
    </div>
  );
}

function ProgressCell({ loading, percent, unassigned }: RowProgress) {
  const { t } = useTranslation('bills');
  if (loading) return <Spinner />;
  if (percent === undefined) return <>{'—'}</>;
  return (
    <span className="tnum flex items-center gap-3">
      <span className="w-15 text-right font-medium">{percentText(percent)}</span>
      <span
        aria-hidden
        className="hidden h-1.5 w-24 shrink-0 overflow-hidden rounded-full bg-foreground/10 @min-[860px]:block"
      >
        <span className="block h-full rounded-full bg-brand" style={{ width: `${percent}%` }} />
      </span>
      {unassigned > 0 && (
        // In a narrow table the way out of the organisation shows in its place.
        <span className="text-caption text-warning group-hover/account:invisible @min-[860px]:visible!">
          {t('allocation.edit.todo', { count: unassigned })}
        </span>
      )}
    </span>
  );
}
