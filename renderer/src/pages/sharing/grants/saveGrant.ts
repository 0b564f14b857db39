import { type GrantRequest, SharingService } from '#page/api/SharingService.ts';

/** With whom something is shared. */
export type GrantRecipient =
  | { kind: 'user'; rbacUserId: string; userId: string; label: string }
  | { kind: 'team'; rbacTeamId: string; label: string };

/** Grants, or changes the grant of this id. */
export function saveGrant(recipient: GrantRecipient, grant: GrantRequest, id?: string): Promise<unknown> {
  if (recipient.kind === 'user') {
    const { userId, rbacUserId } = recipient;
    const request = { userId, rbacUserId, ...grant };
    return id ? SharingService.updateRbacUserAccess({ ...request, id }) : SharingService.addRbacUserAccess(request);
  }
  const request = { rbacTeamId: recipient.rbacTeamId, role: 'viewer' as const, ...grant };
  return id ? SharingService.updateRbacTeamAccess({ ...request, id }) : SharingService.addRbacTeamAccess(request);
}
