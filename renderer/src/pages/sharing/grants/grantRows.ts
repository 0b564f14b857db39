import type { RbacUser } from '#page/api/SharingService.ts';
import type { GrantRow } from './GrantRow.ts';

/** A person's or team's own grants, then those that a person holds through teams, which are changed there. */
export function grantRows({
  userAccesses,
  teamAccesses,
  teams,
}: Pick<RbacUser, 'userAccesses' | 'teamAccesses' | 'teams'>): GrantRow[] {
  const teamNames = new Map((teams ?? []).map(({ rbacTeamId, teamName }) => [rbacTeamId, teamName]));
  return [
    ...(userAccesses ?? []).map(grant => ({ ...grant, source: 'direct' as const, editable: true })),
    ...(teamAccesses ?? []).map(grant => ({
      ...grant,
      source: 'team' as const,
      teamName: teamNames.get(grant.rbacTeamId ?? ''),
      editable: false,
    })),
  ];
}
