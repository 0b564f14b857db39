import type { ProvAccount } from '#common/accountRecords.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { providerName } from '#page/config/providers.ts';

/** The accounts whose name or provider contains the text. */
export function searchAccounts(accounts: readonly ProvAccount[], search: string): readonly ProvAccount[] {
  const text = normalizeSearchQuery(search);
  if (!text) return accounts;
  return accounts.filter(({ name, type }) =>
    [name, type, providerName(type)].some(each => each?.toLowerCase().includes(text)),
  );
}
