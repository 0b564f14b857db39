/*
 * Ties listing, adding and removing grants together for useMakeOnce, with recipient and grant as
 * the input of all three steps.
 */
import type { GrantRequest } from '#page/api/SharingService.ts';
import { idsOf, useMakeOnce } from '#page/components/useMakeOnce.ts';
import { type GrantRecipient, grantsOf, removeGrant, saveGrant } from './saveGrant.ts';

/** Shares something anew. */
export const useMakeGrant = () =>
  useMakeOnce({
    // Alike means the same target type and id. Attributes are left out, so a narrowed and a whole
    // grant of account 'a' match.
    findAlike: async ({ recipient, grant }: { recipient: GrantRecipient; grant: GrantRequest }) =>
      idsOf(
        await grantsOf(recipient),
        each => each.targetType === grant.targetType && each.targetId === grant.targetId,
      ),
    // No id is passed, which makes saveGrant add.
    make: ({ recipient, grant }) => saveGrant(recipient, grant),
    remove: (id, { recipient }) => removeGrant(recipient, id),
  });
