/*
 * Gives names to organisations only when a dashboard needs them to tell panels apart. The lists
 * are wanted once two different organisations are shown.
 */
import { distinctNames } from '#common/distinctNames.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';

/** By id what organisations are called, where panels show several: their titles are all alike. */
export function useOrganisationNames(panels: readonly DashboardPanel[]): ReadonlyMap<string, string> {
  const shown = new Set(panels.flatMap(({ dataSource: { type, domainId } }) => (type === 'dBills' && domainId) || []));
  // Two panels of the same organisation count once in the set and need no names.
  const isNeeded = shown.size > 1;
  const own = useOwnDomains(isNeeded);
  const shared = useSharedTargets({ enabled: isNeeded });
  const { units } = sharedScopes(shared.data?.data);
  // Shared organisations come first, then the user's own.
  const named = [...units.map(({ domainId: id, domainName: name }) => ({ id, name })), ...(own.data ?? [])];
  return distinctNames(isNeeded ? named : []);
}
