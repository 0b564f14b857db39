import type { RbacUser } from '#page/api/SharingService.ts';
import type { GrantRecipient } from '../grants/saveGrant.ts';
import { displayName } from './displayName.ts';

export const recipientOf = (user: RbacUser): GrantRecipient => ({
  kind: 'user',
  rbacUserId: user.rbacUserId,
  userId: user.userId,
  label: displayName(user),
});
