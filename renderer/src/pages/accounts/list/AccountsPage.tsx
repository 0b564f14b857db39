import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { ReadFailure } from '../parts/ReadFailure.tsx';
import { AccountCardList } from './AccountCardList.tsx';
import { AccountsToolbar } from './AccountsToolbar.tsx';
import { AccountTable } from './AccountTable.tsx';
import { ProviderGallery } from './ProviderGallery.tsx';
import { useAccountTable } from './useAccountTable.tsx';

const NONE: readonly ProvAccount[] = [];

/** The cloud accounts that feed the engine, and the way to connect another. */
export function AccountsPage() {
  const { t } = useTranslation('account');
  const kind = t('nav:accounts');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('nav:sectionData'), t('page.title')]);

  const list = useOwnAccounts();
  const accounts = list.data?.data?.accountList ?? NONE;
  const { search, setSearch, table, facets } = useAccountTable(accounts);
  const shown = table.getRowModel().rows.map(row => row.original);

  function body() {
    if (list.loading) return <LoadingState variant="table" label={t('common:state.loading')} />;
    if (list.cause && accounts.length === 0) {
      return <ReadFailure error={list.cause} onRetry={list.refresh} className="border-0" />;
    }
    if (accounts.length === 0) return <StatePanel title={t('page.empty')} className="border-0" />;
    if (shown.length === 0) {
      const title = search ? t('page.noMatch', { query: search }) : t('common:select.noAccountMatch');
      return <StatePanel title={title} className="border-0" />;
    }
    return (
      <>
        <div className="md:hidden">
          <AccountCardList accounts={shown} />
        </div>
        <div className="hidden md:block">
          <AccountTable accounts={shown} />
        </div>
        <div className="border-t border-rule px-3 py-2 sm:pl-4">
          <DataTablePagination table={table} />
        </div>
      </>
    );
  }
  return (
    <div className="flex flex-col gap-3">
      <ProviderGallery />
      <section className="rounded-card border border-border bg-card">
        <AccountsToolbar
          table={table}
          facets={facets}
          search={search}
          onSearch={setSearch}
          exportable={accounts.length > 0}
          refreshing={list.loading || list.refreshing}
          onRefresh={list.reload}
        />
        {list.cause !== null && accounts.length > 0 && (
          <div className="border-b border-rule px-4 py-2">
            <RefreshStatus error={list.cause} onRetry={list.refresh} />
          </div>
        )}
        {body()}
      </section>
    </div>
  );
}
