import { type RefCallback, useCallback, useState } from 'react';

/** How much wider than its threshold a view must grow before it leaves the compact layout again. */
const HYSTERESIS = 24;

export interface OverflowMode<Element extends HTMLElement> {
  /** For the element whose width counts. */
  ref: RefCallback<Element>;
  compact: boolean;
}

/** Whether an element is too narrow for its full layout; `minWidth` in pixels. */
export function useOverflowMode<Element extends HTMLElement = HTMLDivElement>(minWidth: number): OverflowMode<Element> {
  const [compact, setCompact] = useState(false);
  const ref = useCallback(
    (element: Element | null) => {
      if (!element) return;
      const measure = () => setCompact(was => element.clientWidth < minWidth + (was ? HYSTERESIS : 0));
      measure();
      const watcher = new ResizeObserver(measure);
      watcher.observe(element);
      return () => watcher.disconnect();
    },
    [minWidth],
  );
  return { ref, compact };
}
