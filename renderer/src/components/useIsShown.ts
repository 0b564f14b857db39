import { useCallback, useEffect, useRef } from 'react';

/** Whether the caller is still on the screen: a save goes on when its dialog is closed, and must not close the next. */
export function useIsShown(): () => boolean {
  const shown = useRef(false);
  useEffect(() => {
    shown.current = true;
    return () => void (shown.current = false);
  }, []);
  return useCallback(() => shown.current, []);
}
