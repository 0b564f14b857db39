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

/** The names of shared accounts by their grants. Several parts of one account are told apart by their filters. */
export function sharedAccountNames(accounts: readonly Shared[]): Map<string, string> {
  const ways = Map.groupBy(accounts, ({ accountId }) => accountId);
  return new Map(
    accounts.map(account => {
      const { rbacAccessId, accountId, accountName } = account;
      const part = ways.get(accountId)!.length > 1 ? valuesFirst(account) : [];
      return [rbacAccessId, [accountName || accountId, ...part].join(' · ')];
    }),
  );
}

/** The filters of the grant by which a view reads its account. */
export function useSharedPart(): string[] {
  const { rbacAccessId, isShared } = useGrant();
  const { data } = useSharedTargets({ enabled: isShared });
  return sharedPart(sharedScopes(data?.data).accounts.find(each => each.rbacAccessId === rbacAccessId));
}

/** The account's name in the title of a view's tab: tabs of several shared parts would all be called the same. */
export function useAccountTitle(account: Pick<ProvAccount, 'id' | 'name'> | null | undefined): string {
  const { rbacAccessId = '', isShared } = useGrant();
  const { data } = useSharedTargets({ enabled: isShared });
  return (
    sharedAccountNames(sharedScopes(data?.data).accounts).get(rbacAccessId) ?? (account?.name || account?.id || '')
  );
}

/** By what a view's figures are narrowed, as the agent is told: it would take a shared part for the whole account. */
export function useFiltersInForce(filters: Parameters<typeof filterTexts>[0]): string[] {
  return [...useSharedPart(), ...filterTexts(filters)];
}
