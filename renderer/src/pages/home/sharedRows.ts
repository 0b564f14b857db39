import type { SharedAccountTarget, SharedTargetList, SharedTargets } from '#page/api/SharingService.ts';
import { accountPath, domainPath } from '#page/components/scopePaths.ts';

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
  const via = ({ adminName, adminEmail }: Pick<SharedAccountTarget, 'adminName' | 'adminEmail'>) =>
    teamName ?? (adminName || adminEmail || '');
  return [
    ...(sharedAccounts ?? []).map(({ accountId, accountName, accountType, rbacAccessId, ...admin }) => ({
      key: `a${rbacAccessId}`,
      name: accountName || accountId,
      via: via(admin),
      team,
      provider: accountType,
      to: accountPath('/bills', accountId, rbacAccessId),
    })),
    ...(sharedUnits ?? []).map(({ id, name, domainId, domainName, rbacAccessId, ...admin }) => {
      return {
        key: `u${rbacAccessId}`,
        name: name && name !== '/' ? `${domainName} · ${name}` : domainName,
        via: via(admin),
        team,
        to: domainPath('/bills', domainId, id, rbacAccessId),
      };
    }),
  ];
}

/** The user's own grants first, then those of each team. */
export function sharedRows(targets: SharedTargetList): SharedRow[] {
  const { userTargets, teamTargetsList } = targets;
  return [
    ...(userTargets ? rowsOf(userTargets) : []),
    ...(teamTargetsList ?? []).flatMap(team => rowsOf(team, team.teamName)),
  ];
}
