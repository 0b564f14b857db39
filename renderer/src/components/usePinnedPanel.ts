import { useCallback, useState } from 'react';
import { recall, remember } from '../config/remembered.ts';
import { useIsWindowWide } from './useMediaQuery.ts';

export interface PinnedPanel {
  /** The panel stands beside the page. */
  docked: boolean;
  /** The window is wide enough for that. */
  canDock: boolean;
  pin: () => void;
  unpin: () => void;
}

/** A yes or no that is remembered under a key of the page's storage. */
export function useRemembered(key: string, initial = true): [boolean, (value: boolean) => void] {
  const [value, setValue] = useState(() => (recall(key) ?? (initial ? '1' : '0')) !== '0');
  const choose = useCallback(
    (next: boolean) => {
      setValue(next);
      remember(key, next ? '1' : '0');
    },
    [key],
  );
  return [value, choose];
}

/** Whether a side panel is docked, remembered under a key of the page's storage. */
export function usePinnedPanel(key: string): PinnedPanel {
  const [pinned, choose] = useRemembered(key);
  const canDock = useIsWindowWide(1280);
  const pin = useCallback(() => choose(true), [choose]);
  const unpin = useCallback(() => choose(false), [choose]);
  return { docked: pinned && canDock, canDock, pin, unpin };
}
