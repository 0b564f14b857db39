/*
 * Gives a user's name, or the address where the name is missing or empty.
 */
import type { RbacUser } from '#page/api/SharingService.ts';

export const displayName = ({ userName, userEmail }: Pick<RbacUser, 'userName' | 'userEmail'>) => userName || userEmail;
