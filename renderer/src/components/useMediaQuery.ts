import { use, useCallback, useSyncExternalStore } from 'react';
import { PageZoomContext } from './pageZoom.ts';

/** Whether the window meets a media condition, "(min-width: 1280px)". */
function useMediaQuery(condition: string): boolean {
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

/** Whether the window is so many pixels wide, as large as the tab around shows them. */
export function useIsWindowWide(pixels: number): boolean {
  return useMediaQuery(`(min-width: ${pixels * use(PageZoomContext)}px)`);
}

/** Windows this narrow have no room for every column of a wide table. */
export function useIsPhone(): boolean {
  return !useIsWindowWide(640);
}
