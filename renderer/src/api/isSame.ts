import { hashKey } from '@tanstack/react-query';

/** Compares by content. Neither the order of members counts, nor members without a value. */
export const isSame = (one: unknown, other: unknown): boolean =>
  Object.is(one, other) || hashKey([one]) === hashKey([other]);
