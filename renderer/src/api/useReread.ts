import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';

/** Reads what stands under a key anew and waits for it; a read that has begun since the last write is joined. */
export function useReread() {
  const queryClient = useQueryClient();
  return useCallback(
    (queryKey: QueryKey) => queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false }),
    [queryClient],
  );
}
