import { use, useCallback, useState } from 'react';
import { PageZoomContext } from './pageZoom.ts';
import { useMediaQuery } from './useMediaQuery.ts';

export interface PinnedPanel {
  /** The panel stands beside the page. */
  docked: boolean;
  /** The window is wide enough for that. */
  canDock: boolean;
  pin: () => void;
  unpin: () => void;
}

export function recall(key: string): boolean {
  try {
    return localStorage.getItem(key) !== '0';
  } catch {
    return true;
  }
}

/** Where storage refuses, the choice holds for as long as the page lives. */
export function remember(key: string, pinned: boolean): void {
  try {
    localStorage.setItem(key, pinned ? '1' : '0');
  } catch {
    // Nothing is lost but the memory of it.
  }
}

/** Whether a side panel is docked, remembered under a key of the page's storage. */
export function usePinnedPanel(key: string): PinnedPanel {
  const [pinned, setPinned] = useState(() => recall(key));
  const canDock = useMediaQuery(`(min-width: ${1280 * use(PageZoomContext)}px)`);
  const choose = useCallback(
    (next: boolean) => {
      remember(key, next);
      setPinned(next);
    },
    [key],
  );
  const pin = useCallback(() => choose(true), [choose]);
  const unpin = useCallback(() => choose(false), [choose]);
  return { docked: pinned && canDock, canDock, pin, unpin };
}
