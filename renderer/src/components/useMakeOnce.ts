import { useRef } from 'react';
import { isRefusal } from '#page/api/errorKind.ts';
import { isSame } from '#page/api/isSame.ts';

interface Making<Fields> {
  /** The ids of those that could have been made of these fields. */
  findAlike: (fields: Fields) => Promise<string[]>;
  /** May resolve to the new one's id. */
  make: (fields: Fields) => Promise<unknown>;
  remove: (id: string, fields: Fields) => Promise<unknown>;
  /**
   * Whether the form describes the next thing by now. Needed where the user can look up what was made, and goes on from there
   * in the same form.
   */
  isAnother?: (fields: Fields, sent: Fields) => boolean;
}

/** The ids of those that are like what was asked for. */
export const idsOf = <Item extends { id: string }>(
  items: readonly Item[] | null | undefined,
  isLike: (item: Item) => boolean,
): string[] => (items ?? []).filter(isLike).map(({ id }) => id);

/**
 * Makes what a form describes, once. After a lost answer it may be there: the next attempt takes that one, or puts its
 * own in that one's place if the user has changed the form meanwhile.
 */
export function useMakeOnce<Fields>({ findAlike, make, remove, isAnother }: Making<Fields>) {
  const unsure = useRef<{ fields: Fields; others: string[] }>(null);
  return async (fields: Fields): Promise<string | undefined> => {
    if (unsure.current) {
      const { fields: sent, others } = unsure.current;
      const made = (await findAlike(sent)).find(id => !others.includes(id));
      if (made !== undefined && isSame(sent, fields)) {
        unsure.current = null;
        return made;
      }
      if (made !== undefined && !isAnother?.(fields, sent)) await remove(made, sent);
    }
    unsure.current = { fields, others: await findAlike(fields) };
    try {
      const id = await make(fields);
      unsure.current = null;
      return typeof id === 'string' ? id : undefined;
    } catch (error) {
      if (isRefusal(error)) unsure.current = null;
      throw error;
    }
  };
}
