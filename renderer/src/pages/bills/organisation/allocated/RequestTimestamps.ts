import { createContext, useContext } from 'react';

/**
 * The months and days for which the details inside a range have to be asked one by one. Its view hands them down: the
 * periods that it shows may each stand for several.
 */
export const RequestTimestamps = createContext<readonly string[] | undefined>(undefined);

export const useRequestTimestamps = (fallback: readonly string[]): readonly string[] =>
  useContext(RequestTimestamps) ?? fallback;
