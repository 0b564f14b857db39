import type { SharedTargetList, SharedTargets } from '#page/api/SharingService.ts';

export interface SharedRow {
  key: string;
  name: string;
  /** Who shares it, or the team through which it came. */
  via: string;
  team: boolean;
  /** Accounts only. */
  provider?: string;
  to: string;
}

function rowsOf({ sharedAccounts, sharedUnits }: SharedTargets, teamName?: string): SharedRow[] {
  const team = teamName !== undefined;
  const via = (adminName: string | undefined) => teamName ?? adminName ?? '';
  return [
    ...(sharedAccounts ?? []).map(({ accountId, accountName, accountType, adminName, rbacAccessId }) => ({
      key: `a${rbacAccessId}`,
      name: accountName || accountId,
      via: via(adminName),
      team,
      provider: accountType,
      to: `/bills/account/${encodeURIComponent(accountId)}?grant=${encodeURIComponent(rbacAccessId)}`,
    })),
    ...(sharedUnits ?? []).map(({ id, name, domainId, domainName, adminName, rbacAccessId }) => {
      const unit = id ? `/unit/${encodeURIComponent(id)}` : '';
      return {
        key: `u${rbacAccessId}`,
        name: name && name !== '/' ? `${domainName} · ${name}` : domainName,
        via: via(adminName),
        team,
        to: `/bills/domain/${encodeURIComponent(domainId)}${unit}?grant=${encodeURIComponent(rbacAccessId)}`,
      };
    }),
  ];
}

/** The user's own grants first, then those of each team. */
export function sharedRows({ userTargets, teamTargetsList }: SharedTargetList): SharedRow[] {
  return [
    ...(userTargets ? rowsOf(userTargets) : []),
    ...(teamTargetsList ?? []).flatMap(team => rowsOf(team, team.teamName)),
  ];
}
