import { useCallback, useSyncExternalStore } from 'react';

/** Whether the window meets a media condition, "(min-width: 1280px)". */
export function useMediaQuery(condition: string): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const query = matchMedia(condition);
      query.addEventListener('change', listener);
      return () => query.removeEventListener('change', listener);
    },
    [condition],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(condition).matches);
}

/** Windows this narrow have no room for every column of a wide table. */
export function useIsPhone(): boolean {
  return !useMediaQuery('(min-width: 640px)');
}
