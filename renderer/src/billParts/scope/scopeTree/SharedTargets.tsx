import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { accountPath, domainPath } from '#page/components/scopePaths.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { sharedAccountNames } from '../sharedPart.ts';
import { AccountList } from './AccountList.tsx';
import { BillsDomainTree } from './BillsDomainTree.tsx';
import { sharedAccountMatchesSearch, sharedUnitMatchesSearch } from './scopeSearch.ts';
import { ScopeTreeItem } from './ScopeTreeItem.tsx';
import { TreeGroup } from './TreeGroup.tsx';

interface SharedTargetsProps {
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
  return (
    <>
      {shownUnits.map(unit => (
        <SharedUnit key={unit.rbacAccessId} unit={unit} name={nameAmong(units ?? [], unit)} search={search} />
      ))}
      {shownAccounts.length > 0 && <SharedAccountsGroup accounts={shownAccounts} names={namesAmong(accounts ?? [])} />}
    </>
  );
}

/** Two organisations may each have a cost centre of one name. */
function nameAmong(units: readonly SharedUnitTarget[], { id, name, domainId, domainName }: SharedUnitTarget): string {
  const hasTwin = units.some(other => other.name === name && other.domainId !== domainId);
  return hasTwin ? `${name || id} · ${domainName}` : name || id;
}

/** Several clients may each share their "Production": whose it is tells them apart, or the id where one has two. */
function namesAmong(accounts: readonly SharedAccountTarget[]): ReadonlyMap<string, string> {
  const names = sharedAccountNames(accounts);
  const ownerOf = ({ adminName, adminEmail }: SharedAccountTarget) => adminName || adminEmail;
  for (const account of accounts) {
    const { rbacAccessId, accountId, accountName } = account;
    const twins = accounts.filter(other => other.accountName === accountName && other.accountId !== accountId);
    if (twins.length === 0) continue;
    const owner = ownerOf(account);
    const detail = owner && twins.every(twin => ownerOf(twin) !== owner) ? owner : accountId;
    names.set(rbacAccessId, `${names.get(rbacAccessId)} · ${detail}`);
  }
  return names;
}

function SharedUnit({ unit, name, search }: { unit: SharedUnitTarget; name: string; search: string }) {
  const { basePath } = useBillsScopeDrawer();
  const { id, domainId, domainName, rbacAccessId } = unit;
  if (!id) return <BillsDomainTree domain={{ id: domainId, name: domainName }} search={search} grant={rbacAccessId} />;
  return (
    <ScopeTreeItem to={domainPath(basePath, domainId, id, rbacAccessId)} title={id}>
      <ScopeAvatar name={name} size="xs" />
      <span className="truncate">{name}</span>
    </ScopeTreeItem>
  );
}

interface SharedAccountsGroupProps {
  accounts: readonly SharedAccountTarget[];
  /** By grant. */
  names: ReadonlyMap<string, string>;
}

function SharedAccountsGroup({ accounts, names }: SharedAccountsGroupProps) {
  const { t } = useTranslation('bills');
  const { basePath } = useBillsScopeDrawer();
  const rows = accounts.map(({ accountId, accountType, rbacAccessId }) => ({
    id: accountId,
    name: names.get(rbacAccessId)!,
    type: accountType,
    to: accountPath(basePath, accountId, rbacAccessId),
  }));
  return (
    <TreeGroup title={t('scope.allAccounts')} count={accounts.length}>
      <AccountList accounts={rows} />
    </TreeGroup>
  );
}
