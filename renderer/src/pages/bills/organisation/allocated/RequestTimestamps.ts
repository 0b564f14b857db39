import { createContext, useContext } from 'react';

/**
 * The months and days for which the details inside a range have to be asked one by one. Its view hands them down: the
 * periods that it shows may each stand for several.
 */
export const RequestTimestamps = createContext<readonly string[] | undefined>(undefined);

export const useRequestTimestamps = (fallback: readonly string[]): readonly string[] =>
  useContext(RequestTimestamps) ?? fallback;

/** Those that an account is about, see its `months`. */
export const within = (timestamps: readonly string[], months: readonly string[] | undefined): readonly string[] =>
  months ? timestamps.filter(timestamp => months.includes(timestamp.slice(0, 7))) : timestamps;
