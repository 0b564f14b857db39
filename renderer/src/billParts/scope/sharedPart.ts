import type { ProvAccount } from '#common/accountRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { storedDimensions, storedTag } from '#page/api/summarizeFilter.ts';
import type { SharedAccountTarget } from '#page/api/SharingService.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { sharedScopes } from './sharedScopes.ts';

/** The filters that a grant sets to its account; none where all of it is shared. */
export const sharedPart = (grant: Pick<SharedAccountTarget, 'attributes'> | undefined): string[] =>
  filterTexts({
    filterDimensions: storedDimensions(grant?.attributes),
    filterTags: storedTag(grant?.attributes) ?? null,
  });

type Shared = Pick<SharedAccountTarget, 'rbacAccessId' | 'accountId' | 'accountName' | 'attributes'>;

/** The same with the values first: where a name is cut off, the tag alone would tell nothing apart. */
function valuesFirst({ attributes }: Shared): string[] {
  const tag = storedTag(attributes);
  const filters = [...storedDimensions(attributes), ...(tag ? [{ ...tag, key: `tag::${tag.key}` }] : [])];
  return filters.map(({ key, values }) => {
    const [name = ''] = filterTexts({ filterDimensions: [{ key, values: [] }], filterTags: null });
    const chosen = valuesText(values);
    return chosen ? `${chosen} (${name})` : name;
  });
}

/** What tells one of several shared parts of an account apart. */
const ownPart = (shared: Shared, accounts: readonly Shared[]): string[] =>
  accounts.filter(({ accountId }) => accountId === shared.accountId).length > 1 ? valuesFirst(shared) : [];

/** The names of shared accounts by their grants. Several parts of one account are told apart by their filters. */
export const sharedAccountNames = (accounts: readonly Shared[]): Map<string, string> =>
  new Map(
    accounts.map(account => {
      const { rbacAccessId, accountId, accountName } = account;
      return [rbacAccessId, [accountName || accountId, ...ownPart(account, accounts)].join(' · ')];
    }),
  );

/** The filters of the grant by which a view reads its account. */
export function useSharedPart(): string[] {
  const { rbacAccessId, isShared } = useGrant();
  const { data } = useSharedTargets({ enabled: isShared });
  return sharedPart(sharedScopes(data?.data).accounts.find(each => each.rbacAccessId === rbacAccessId));
}

/** What a view's tab is called. There is little room, so that what tells a shared part apart stands first. */
export function useAccountTitle(account: Pick<ProvAccount, 'id' | 'name'> | null | undefined): string {
  const { rbacAccessId, isShared } = useGrant();
  const { data } = useSharedTargets({ enabled: isShared });
  const { accounts } = sharedScopes(data?.data);
  const shared = accounts.find(each => each.rbacAccessId === rbacAccessId);
  return [...(shared ? ownPart(shared, accounts) : []), account?.name || account?.id].join(' · ');
}

/** By what a view's figures are narrowed, as the agent is told: it would take a shared part for the whole account. */
export function useFiltersInForce(filters: Parameters<typeof filterTexts>[0]): string[] {
  return [...useSharedPart(), ...filterTexts(filters)];
}
