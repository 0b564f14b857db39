import { useCallback, useEffect, useRef } from 'react';

/**
 * For what follows a save that may take a while: it comes at once, on the return to a tab that has been left aside, or never
 * where the caller was closed meanwhile, since the next dialog must not close with it.
 */
export function useWhenShown(): (follow: () => unknown) => void {
  const shown = useRef(false);
  const waiting = useRef<(() => unknown)[]>([]);
  useEffect(() => {
    shown.current = true;
    for (const follow of waiting.current.splice(0)) follow();
    return () => void (shown.current = false);
  }, []);
  return useCallback(follow => {
    if (shown.current) follow();
    else waiting.current.push(follow);
  }, []);
}
