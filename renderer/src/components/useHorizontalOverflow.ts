import { type RefCallback, useCallback, useLayoutEffect, useRef, useState } from 'react';

/** Widths are rounded: a pixel too much is none. */
const TOLERANCE = 1;

export interface HorizontalOverflow<Element extends HTMLElement> {
  /** For the row that may overflow; it stays mounted while it is hidden. */
  ref: RefCallback<Element>;
  overflowed: boolean;
}

/** Whether a row needs more width than it has. `resetKey`: whatever changes the row's content. */
export function useHorizontalOverflow<Element extends HTMLElement = HTMLDivElement>(
  resetKey?: unknown,
): HorizontalOverflow<Element> {
  const [overflowed, setOverflowed] = useState(false);
  const check = useRef(() => {});

  const ref = useCallback((row: Element | null) => {
    if (!row) return;
    let neededWidth = 0;
    check.current = () => {
      const hidden = row.getClientRects().length === 0;
      if (hidden) {
        setOverflowed(neededWidth > (row.parentElement?.clientWidth ?? 0) + TOLERANCE);
        return;
      }
      const overflows = row.scrollWidth > row.clientWidth + TOLERANCE;
      neededWidth = overflows ? row.scrollWidth : 0;
      setOverflowed(overflows);
    };
    const run = () => check.current();
    run();
    const watcher = new ResizeObserver(run);
    watcher.observe(row);
    if (row.parentElement) watcher.observe(row.parentElement);
    // Another font has other widths.
    void document.fonts?.ready.then(run);
    return () => {
      watcher.disconnect();
      check.current = () => {};
    };
  }, []);

  useLayoutEffect(() => check.current(), [resetKey]);

  return { ref, overflowed };
}
