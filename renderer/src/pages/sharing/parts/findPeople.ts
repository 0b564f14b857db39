import type { RbacUser } from '#page/api/SharingService.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';

/** Whose name or address contains the text. */
export function findPeople(users: readonly RbacUser[], text: string): RbacUser[] {
  const query = normalizeSearchQuery(text);
  return users.filter(({ userName, userEmail }) => `${userName ?? ''} ${userEmail}`.toLowerCase().includes(query));
}

/** Whether the text is a whole e-mail address, and nobody's with whom the user shares already. */
export function isNewAddress(users: readonly RbacUser[], text: string): boolean {
  const query = normalizeSearchQuery(text);
  return /^\S+@\S+\.\S+$/.test(query) && !users.some(({ userEmail }) => userEmail.toLowerCase() === query);
}
