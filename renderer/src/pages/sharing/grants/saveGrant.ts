/*
 * Writes, changes, removes and lists the grants of one recipient, choosing the user or the team
 * calls of SharingService by `kind`. Changing a grant first lists the recipient's grants again and
 * looks for the one seen, comparing both as drafts, so that a mere difference in older and newer
 * attribute names does not count as a change. The found grant is then written through the same
 * function that adds new ones.
 */
import { changeStored } from '#page/api/changeStored.ts';
import { isSame } from '#page/api/isSame.ts';
import { type GrantRequest, SharingService } from '#page/api/SharingService.ts';
import { draftOf, type StoredGrant } from './grantDraft.ts';

/** With whom something is shared. `detail`: what tells them from others of the same name. */
export type GrantRecipient = { label: string; detail?: string | undefined } & (
  | { kind: 'user'; rbacUserId: string; userId: string }
  | { kind: 'team'; rbacTeamId: string }
);

/** Grants, or changes the grant of this id. */
export function saveGrant(recipient: GrantRecipient, grant: GrantRequest, id?: string): Promise<unknown> {
  if (recipient.kind === 'user') {
    const { userId, rbacUserId } = recipient;
    // A user's request carries both ids, while reading and deleting go by rbacUserId alone.
    const request = { userId, rbacUserId, ...grant };
    // An empty id counts as none, so the grant is added instead of updated.
    return id ? SharingService.updateRbacUserAccess({ ...request, id }) : SharingService.addRbacUserAccess(request);
  }
  // Team requests also name a role, which is always 'viewer' here; user requests have none.
  const request = { rbacTeamId: recipient.rbacTeamId, role: 'viewer' as const, ...grant };
  return id ? SharingService.updateRbacTeamAccess({ ...request, id }) : SharingService.addRbacTeamAccess(request);
}

/** Changes a grant, unless somebody else has changed what it covers since. */
export const changeGrant = (recipient: GrantRecipient, seen: StoredGrant, grant: GrantRequest) =>
  changeStored(
    ['grant', seen.id],
    async () => (await grantsOf(recipient))?.find(each => each.id === seen.id && isSame(draftOf(each), draftOf(seen))),
    () => grant,
    request => saveGrant(recipient, request, seen.id),
  );

export const removeGrant = (recipient: GrantRecipient, id: string) =>
  recipient.kind === 'user'
    ? SharingService.deleteRbacUserAccess(recipient.rbacUserId, id)
    : SharingService.deleteRbacTeamAccess(recipient.rbacTeamId, id);

/**
 * Gives undefined when the answer holds no such user or team, so callers must handle a missing
 * list; a failed request rejects.
 */
export const grantsOf = async (recipient: GrantRecipient) =>
  recipient.kind === 'user'
    ? (await SharingService.getRbacUser(recipient.rbacUserId)).data?.rbacUser?.userAccesses
    : (await SharingService.getRbacTeam(recipient.rbacTeamId)).data?.rbacTeam?.access;
