import { changeStored } from '#page/api/changeStored.ts';
import { type GrantRequest, type RbacAccess, SharingService } from '#page/api/SharingService.ts';

/** With whom something is shared. `detail`: what tells them from others of the same name. */
export type GrantRecipient = { label: string; detail?: string | undefined } & (
  | { kind: 'user'; rbacUserId: string; userId: string }
  | { kind: 'team'; rbacTeamId: string }
);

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

/** Changes a grant: `change` puts the user's own change into what it covers now. */
export const changeGrant = (recipient: GrantRecipient, id: string, change: (stored: RbacAccess) => GrantRequest) =>
  changeStored(
    ['grant', id],
    async () => (await grantsOf(recipient))?.find(grant => grant.id === id),
    change,
    grant => saveGrant(recipient, grant, id),
  );

export const removeGrant = (recipient: GrantRecipient, id: string) =>
  recipient.kind === 'user'
    ? SharingService.deleteRbacUserAccess(recipient.rbacUserId, id)
    : SharingService.deleteRbacTeamAccess(recipient.rbacTeamId, id);

export const grantsOf = async (recipient: GrantRecipient) =>
  recipient.kind === 'user'
    ? (await SharingService.getRbacUser(recipient.rbacUserId)).data?.rbacUser?.userAccesses
    : (await SharingService.getRbacTeam(recipient.rbacTeamId)).data?.rbacTeam?.access;
