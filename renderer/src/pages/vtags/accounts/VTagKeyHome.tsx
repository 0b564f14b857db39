import { useQueryClient } from '@tanstack/react-query';
import { ChevronRight } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount, VTagKeyMode } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import type { VTagKey } from '#page/api/VtService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { OVER_HOVERED_ROW, PINNED_ACTIONS } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { providerName } from '#page/config/providers.ts';
import { modeOf } from '../modeOf.ts';
import { useVTagGroups } from '../useVTagGroups.ts';
import { AddValueInput } from '../values/AddValueInput.tsx';
import { ValuePill } from '../values/marks.tsx';
import { ValueButtons } from '../values/ValueButtons.tsx';
import { Coverage } from './Coverage.tsx';
import { type AccountCoverage, coverageKey, useCoverage } from './useCoverage.ts';

interface AccountRow {
  account: ProvAccount;
  mode: VTagKeyMode;
  coverage: AccountCoverage;
  /** The names of the values that the account has. */
  used: string[];
}

const column = tableColumns<AccountRow>();
const search = searchFilterFn<AccountRow>(({ account: { name, id, type } }) =>
  [name, id, type, providerName(type)].join(' '),
);
/** More would only make the row high. */
const SHOWN_VALUES = 40;
const NO_ACCOUNTS: ProvAccount[] = [];

interface VTagKeyHomeProps {
  vTag: VTagKey;
  onOpenAccount: (accountId: string) => void;
  /** Shows the key's values too, where nothing else does. */
  onOpenValue?: ((valueId: string) => void) | undefined;
}

/** How far each cloud account has got with a key. */
export function VTagKeyHome({ vTag, onOpenAccount, onOpenValue }: VTagKeyHomeProps) {
  const { t, i18n } = useTranslation('vt');
  const cache = useQueryClient();
  const read = useOwnAccounts();
  const accounts = read.data?.data?.accountList ?? NO_ACCOUNTS;
  const coverages = useCoverage(vTag.keyId, accounts);
  const { groups, loading, cause, refresh } = useVTagGroups(vTag.keyId);

  const rows = useMemo((): AccountRow[] => {
    const order = new Intl.Collator(i18n.language, { numeric: true, sensitivity: 'base' });
    const names = Map.groupBy(groups ?? [], ({ accountId }) => accountId);
    return accounts.map((account, index) => ({
      account,
      mode: modeOf(account, vTag.keyId),
      coverage: coverages[index]!,
      used: [...new Set(names.get(account.id)?.map(({ value }) => value))].toSorted(order.compare),
    }));
  }, [accounts, coverages, groups, vTag.keyId, i18n.language]);
  const columns = useMemo((): TableColumnDef<AccountRow>[] => {
    const values = vTag.values ?? [];
    const idOf = new Map(values.map(({ value, id }) => [value, id]));
    return [
      column.accessor(({ account: { name, id } }) => name || id, {
        id: 'account',
        header: t('home.account'),
        size: 200,
        cell: ({ row: { original } }) => (
          <span className="block py-1.5">
            <Identity
              mark={<ProviderLogo type={original.account.type} />}
              name={original.account.name}
              id={original.account.id}
            />
          </span>
        ),
      }),
      column.accessor('mode', {
        header: t('home.mode'),
        size: 126,
        cell: ({ getValue }) => (
          <Badge variant="secondary">{t(getValue() === 'resource' ? 'modeResource' : 'modeDim')}</Badge>
        ),
      }),
      column.accessor(({ coverage }) => coverage.percent ?? -1, {
        id: 'coverage',
        header: t('home.coverage'),
        size: 200,
        // Where there is little room, its long heading leaves some to the values.
        meta: {
          headerClassName:
            '@max-[1000px]:whitespace-normal @max-[1000px]:[&>button]:h-auto @max-[1000px]:[&>button]:text-left',
        },
        cell: ({ row: { original } }) => (
          <Coverage
            {...original.coverage}
            onRetry={() => void cache.refetchQueries({ queryKey: coverageKey(vTag.keyId, original.account.id) })}
          />
        ),
      }),
      column.display({
        id: 'used',
        header: t('home.used'),
        cell: ({ row: { original } }) =>
          original.used.length === 0 ? (
            '—'
          ) : (
            <span className="flex max-h-26 flex-wrap gap-1 overflow-y-auto py-1">
              {original.used.slice(0, SHOWN_VALUES).map(name => (
                <ValuePill key={name} values={values} valueId={idOf.get(name) ?? ''} label={name} />
              ))}
              {original.used.length > SHOWN_VALUES && (
                <span className="tnum text-caption text-muted-foreground">
                  {`+${original.used.length - SHOWN_VALUES}`}
                </span>
              )}
            </span>
          ),
      }),
      column.display({
        id: 'assign',
        size: 100,
        meta: {
          align: 'right',
          ...PINNED_ACTIONS,
          cellClassName: `${PINNED_ACTIONS.cellClassName} ${OVER_HOVERED_ROW}`,
        },
        cell: ({ row: { original } }) => (
          <Button variant="outline" size="sm" className="h-7" onClick={() => onOpenAccount(original.account.id)}>
            {t('home.assign')}
            <ChevronRight aria-hidden />
          </Button>
        ),
      }),
    ];
  }, [t, vTag, cache, onOpenAccount]);
  const table = useTableModel({
    data: rows,
    columns,
    getRowId: ({ account }) => account.id,
    initialState: { pagination: { pageIndex: 0, pageSize: 20 } },
    globalFilterFn: search,
    getColumnCanGlobalFilter: ({ id }) => id === 'account',
  });

  function body() {
    if (read.loading || loading) return <LoadingState variant="table" label={t('loading')} />;
    if (!read.data) return <QueryErrorState error={read.cause} onRetry={read.refresh} />;
    if (!groups) return <QueryErrorState error={cause} onRetry={refresh} />;
    const found = table.getFilteredRowModel().rows.length;
    return (
      <div className="rounded-card border border-border bg-card">
        <DataTable
          table={table}
          toolbar
          enableColumnVisibility={false}
          searchPlaceholder={t('home.search')}
          error={read.error ?? (cause && t('loadFailed'))}
          onRowClick={row => onOpenAccount(row.original.account.id)}
          onRefresh={async () => {
            const coverage = cache.refetchQueries({ queryKey: coverageKey(vTag.keyId) });
            const [accountsRead, groupsRead] = await Promise.all([read.refresh(), refresh(), coverage]);
            return accountsRead && groupsRead;
          }}
          footer={found > 0 && <DataTablePagination table={table} />}
        />
      </div>
    );
  }
  return (
    <>
      {onOpenValue && <ValueStrip vTag={vTag} onOpenValue={onOpenValue} />}
      {body()}
    </>
  );
}

function ValueStrip({ vTag, onOpenValue }: { vTag: VTagKey; onOpenValue: (valueId: string) => void }) {
  const { t } = useTranslation('vt');
  const values = vTag.values ?? [];
  return (
    <div className="mb-3 flex flex-wrap items-center gap-1.5">
      <span className="mr-1 text-caption text-muted-foreground">{t('home.values')}</span>
      <ValueButtons values={values} onChoose={onOpenValue} />
      <AddValueInput vTag={vTag} onCreated={onOpenValue} />
    </div>
  );
}
