/*
 * Turns a user or a team summary into the GrantRecipient of its kind, with a label and a detail to
 * show.
 */
import type { RbacTeamSummary, RbacUser } from '#page/api/SharingService.ts';
import type { GrantRecipient } from '../grants/saveGrant.ts';
import { displayName } from './displayName.ts';

/**
 * Without a name the label is the address already, so the detail is left out.
 */
export const recipientOf = (user: RbacUser): GrantRecipient => ({
  kind: 'user',
  rbacUserId: user.rbacUserId,
  userId: user.userId,
  label: displayName(user),
  ...(user.userName && { detail: user.userEmail }),
});

type TeamRecipient = Extract<GrantRecipient, { kind: 'team' }>;

export const teamRecipient = ({ rbacTeamId, teamName, teamDesc }: RbacTeamSummary): TeamRecipient => ({
  kind: 'team',
  rbacTeamId,
  label: teamName,
  detail: teamDesc,
});
