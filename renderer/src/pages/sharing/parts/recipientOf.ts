import { distinctNames } from '#common/distinctNames.ts';
import type { RbacTeamSummary, RbacUser } from '#page/api/SharingService.ts';
import type { GrantRecipient } from '../grants/saveGrant.ts';
import { displayName } from './displayName.ts';

export const recipientOf = (user: RbacUser): GrantRecipient => ({
  kind: 'user',
  rbacUserId: user.rbacUserId,
  userId: user.userId,
  label: displayName(user),
  ...(user.userName && { detail: user.userEmail }),
});

type TeamRecipient = Extract<GrantRecipient, { kind: 'team' }>;

export function teamRecipients(teams: readonly RbacTeamSummary[]): TeamRecipient[] {
  const names = distinctNames(teams.map(({ rbacTeamId: id, teamName: name }) => ({ id, name })));
  return teams.map(({ rbacTeamId, teamDesc }) => ({
    kind: 'team',
    rbacTeamId,
    label: names.get(rbacTeamId)!,
    detail: teamDesc,
  }));
}
