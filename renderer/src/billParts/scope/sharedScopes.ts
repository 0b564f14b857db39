import type { SharedAccountTarget, SharedTargetList, SharedUnitTarget } from '#page/api/SharingService.ts';

export interface SharedScopes {
  accounts: SharedAccountTarget[];
  units: SharedUnitTarget[];
}

/** What is shared with the user: directly first, then through their teams. */
export function sharedScopes(targets: SharedTargetList | null | undefined): SharedScopes {
  const groups = [targets?.userTargets, ...(targets?.teamTargetsList ?? [])];
  return {
    accounts: groups.flatMap(group => group?.sharedAccounts ?? []),
    units: groups.flatMap(group => group?.sharedUnits ?? []),
  };
}
