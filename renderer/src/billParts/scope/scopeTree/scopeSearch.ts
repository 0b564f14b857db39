import type { ProvAccount } from '#common/accountRecords.ts';
import type { Domain, Unit } from '#page/api/organisationCalls.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import { providerName } from '#page/config/providers.ts';

// What a search in the scope tree finds. Queries are normalised; an empty one finds everything.

export function matchesSearch(text: string | null | undefined, query: string): boolean {
  return !query || Boolean(text?.toLowerCase().includes(query));
}

const anyMatches = (texts: readonly (string | undefined)[], query: string) =>
  texts.some(text => matchesSearch(text, query));

export function accountMatchesSearch({ id, name, type }: Pick<ProvAccount, 'id' | 'name' | 'type'>, query: string) {
  return anyMatches([name, id, type, providerName(type)], query);
}

export function domainMatchesSearch({ id, name }: Domain, query: string): boolean {
  return anyMatches([name, id], query);
}

export function mountMatchesSearch({ id, shortName, fullName }: Unit, query: string): boolean {
  return anyMatches([shortName, fullName, id], query);
}

/** Whether a cost centre, or anything below it, matches: then the way down to the match shows. */
export function unitTreeMatchesSearch(unit: Unit, query: string): boolean {
  return (
    mountMatchesSearch(unit, query) ||
    Boolean(unit.children?.some(child => unitTreeMatchesSearch(child, query))) ||
    Boolean(unit.mounts?.some(mount => mountMatchesSearch(mount, query)))
  );
}

// Shared items are searched as one text, so that a query may span two of its words.
const joined = (texts: readonly (string | undefined)[]) => texts.map(text => text ?? '').join(' ');

export function sharedAccountMatchesSearch(account: SharedAccountTarget, query: string): boolean {
  const { accountName, accountId, adminName, adminEmail } = account;
  return matchesSearch(joined([accountName, accountId, adminName, adminEmail]), query);
}

export function sharedUnitMatchesSearch({ name, domainName, adminName, adminEmail }: SharedUnitTarget, query: string) {
  return matchesSearch(joined([name, domainName, adminName, adminEmail]), query);
}
