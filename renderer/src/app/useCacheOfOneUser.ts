import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useRef } from 'react';
import { unstored } from '#page/api/unstored.ts';
import { forgetAnswers } from '#page/api/useKeptAnswer.ts';
import { useAuth } from './context/AuthContext.tsx';

/**
 * Empties the cache when somebody else signs in or the user signs out: nobody sees another's figures, or stores another's
 * changes.
 */
export function useCacheOfOneUser(): void {
  const cache = useQueryClient();
  const { isAuthenticated, user, isInterrupted } = useAuth();
  const key = isAuthenticated && user ? user.id : null;
  const seen = useRef<string | null | undefined>(undefined);
  // Before the new user's pages subscribe: emptying it later would drop the reads that they have just begun.
  useLayoutEffect(() => {
    // The pages that wait for the session keep what they show.
    if (isInterrupted) return;
    if (seen.current !== undefined && seen.current !== key) {
      forgetAnswers(cache);
      // What is kept on this computer waits for its user.
      unstored.clear();
    }
    seen.current = key;
  }, [cache, key, isInterrupted]);
}
