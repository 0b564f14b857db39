import { hashKey, type UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

/**
 * Why a query's last attempt failed, if it did. A new attempt clears the query's own error: until that ends, the last
 * one still holds, so that what tells of it stays in place.
 */
export function useLastFailure(
  query: Pick<UseQueryResult<unknown, unknown>, 'error' | 'isError' | 'isLoading' | 'isSuccess'>,
  queryKey: readonly unknown[],
): { error: unknown } | null {
  const hash = hashKey(queryKey);
  const [last, setLast] = useState<{ hash: string; error: unknown } | null>(null);
  if (query.isError && last?.error !== query.error) setLast({ hash, error: query.error });
  if (query.isSuccess && last) setLast(null);
  if (query.isError) return { error: query.error };
  return query.isLoading && last?.hash === hash ? last : null;
}
