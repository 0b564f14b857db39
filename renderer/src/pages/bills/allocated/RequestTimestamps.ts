import { createContext, useContext } from 'react';
import type { UBill } from '#common/billRecords.ts';
import { spanTimestamps } from '#common/segments.ts';

/**
 * The months and days for which the details inside a range have to be asked one by one. Its view hands them down: the
 * periods that it shows may each stand for several.
 */
export const RequestTimestamps = createContext<readonly string[] | undefined>(undefined);

export const useRequestTimestamps = (fallback: readonly string[]): readonly string[] =>
  useContext(RequestTimestamps) ?? fallback;

/** The months and days that make up a range's bills: of a month that is covered in part, its days. */
export const timestampsOf = (bills: readonly Pick<UBill, 'timestamp' | 'span'>[]): string[] =>
  bills.flatMap(({ timestamp, span }) => (span ? spanTimestamps(span.start, span.end) : [timestamp]));
