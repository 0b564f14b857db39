/*
 * Shows scopes that others have shared, first organisations and cost centres, then accounts in a
 * foldable group. Both lists are filtered by the search on their own. A shared organisation
 * unfolds like an own one through `BillsDomainTree`, while a single cost centre is a plain link.
 * The grant's id goes into each link, which tells a shared scope from an own one with the same
 * path.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { accountPath, domainPath } from '#page/components/scopePaths.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { AccountList } from './AccountList.tsx';
import { BillsDomainTree } from './BillsDomainTree.tsx';
import { sharedAccountMatchesSearch, sharedUnitMatchesSearch } from './scopeSearch.ts';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';
import { TreeGroup } from './TreeGroup.tsx';

interface SharedTargetsProps {
  /**
   * A list that is missing counts as empty.
   */
  accounts: List<SharedAccountTarget> | undefined;
  units: List<SharedUnitTarget> | undefined;
  search: string;
}

/** What others share with the user, or with one of their teams: a row for each grant. */
export function SharedTargets({ accounts, units, search }: SharedTargetsProps) {
  const query = normalizeSearchQuery(search);
  const shownUnits = useMemo(() => (units ?? []).filter(unit => sharedUnitMatchesSearch(unit, query)), [units, query]);
  const shownAccounts = useMemo(
    () => (accounts ?? []).filter(account => sharedAccountMatchesSearch(account, query)),
    [accounts, query],
  );
  // Units are keyed by grant, because one unit may be shared through several, and a shared
  // organisation has no unit id.
  return (
    <>
      {shownUnits.map(unit => (
        <SharedUnit key={unit.rbacAccessId} unit={unit} search={search} />
      ))}
      {shownAccounts.length > 0 && <SharedAccountsGroup accounts={shownAccounts} />}
    </>
  );
}

function SharedUnit({ unit, search }: { unit: SharedUnitTarget; search: string }) {
  const { basePath } = useBillsScopeDrawer();
  const { id, name, domainId, domainName, rbacAccessId } = unit;
  // Without a unit id the grant is for the whole organisation, so its tree is shown and read under
  // that grant.
  if (!id) return <BillsDomainTree domain={{ id: domainId, name: domainName }} search={search} grant={rbacAccessId} />;
  return (
    <ScopeTreeItem to={domainPath(basePath, domainId, id, rbacAccessId)} title={id}>
      <ScopeAvatar name={name || id} size="xs" />
      <span className="truncate">{name || id}</span>
    </ScopeTreeItem>
  );
}

function SharedAccountsGroup({ accounts }: { accounts: readonly SharedAccountTarget[] }) {
  const { t } = useTranslation('bills');
  const { basePath } = useBillsScopeDrawer();
  // Brings the shared accounts into the row shape that `AccountList` also gets for own ones.
  const rows = accounts.map(({ accountId, accountName, accountType, rbacAccessId }) => ({
    id: accountId,
    name: accountName,
    type: accountType,
    to: accountPath(basePath, accountId, rbacAccessId),
  }));
  // The count is of the accounts that the search has left.
  return (
    <TreeGroup title={t('scope.allAccounts')} count={accounts.length}>
      <AccountList accounts={rows} />
    </TreeGroup>
  );
}
