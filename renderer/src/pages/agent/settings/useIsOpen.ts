import { useCallback, useEffect, useRef } from 'react';

/** Tells whether the asking dialog is still open: an answer that comes later must not touch the next one. */
export function useIsOpen(): () => boolean {
  const open = useRef(true);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);
  return useCallback(() => open.current, []);
}
