/*
 * Lists the user's own accounts in a foldable group, headed by a link to the summary of all of
 * them. The accounts are filtered by the search and reduced to the fields a row needs, with the
 * link worked out from the drawer's base path. The group's count is of the rows that the search
 * leaves.
 */
import { ArrowRight, LayoutDashboard } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { accountPath } from '#page/components/scopePaths.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { AccountList } from './AccountList.tsx';
import { accountMatchesSearch } from './scopeSearch.ts';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';
import { TreeGroup } from './TreeGroup.tsx';

/** The user's own cloud accounts, and the bill of all of them. `query`: normalised. */
export function AccountsSection({ accounts, query }: { accounts: readonly ProvAccount[]; query: string }) {
  const { t } = useTranslation('bills');
  const { basePath } = useBillsScopeDrawer();
  const rows = useMemo(
    () =>
      accounts
        .filter(each => accountMatchesSearch(each, query))
        .map(({ id, name, type }) => ({ id, name, type, to: accountPath(basePath, id) })),
    [accounts, query, basePath],
  );
  // Without a matching account the whole group goes, the summary link included, so a search finds
  // no link here that it didn't ask for.
  if (rows.length === 0) return null;
  return (
    <TreeGroup title={t('scope.cloudAccounts')} count={rows.length}>
      <ScopeTreeItem to={`${basePath}/accounts`} exact className="text-brand">
        <LayoutDashboard aria-hidden className="mx-0.5 size-4 shrink-0" />
        <span className="min-w-0 flex-1 truncate">{t('scope.allAccountsSummary')}</span>
        <ArrowRight aria-hidden className="size-3.5 shrink-0" />
      </ScopeTreeItem>
      <AccountList accounts={rows} />
    </TreeGroup>
  );
}
