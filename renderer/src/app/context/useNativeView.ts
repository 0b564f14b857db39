import { type RefObject, useEffect, useRef, useState } from 'react';
import type { BrowserViewState, ViewBounds } from '#bridge/browserView.ts';
import { useBrowserViewSuppressed } from './BrowserViewSuppression.ts';

function placeOf(element: HTMLElement): ViewBounds {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}

/** With the port, if it has one; empty for what is no address. */
export function hostOf(address: string): string {
  return URL.parse(address)?.host ?? '';
}

/**
 * Lays the host's view over the element while that is on screen. The view itself lives until it is destroyed, so
 * `startAddress` is only for the first time. Answers what the view shows, once it has told.
 */
export function useNativeView(
  viewId: string,
  startAddress: string,
  reserved: RefObject<HTMLElement | null>,
): BrowserViewState | undefined {
  const suppressed = useBrowserViewSuppressed();
  const [state, setState] = useState<BrowserViewState>();
  const start = useRef(startAddress);

  useEffect(() => window.qan.browserView.onState(now => now.tabId === viewId && setState(now)), [viewId]);
  useEffect(() => {
    const { attach, setBounds, setVisible } = window.qan.browserView;
    const element = reserved.current!;
    attach(viewId, start.current, placeOf(element));
    const place = () => {
      const bounds = placeOf(element);
      // An element that leaves the screen measures nothing, and a site laid out in no room forgets where it was scrolled.
      if (bounds.width > 0 || bounds.height > 0) setBounds(viewId, bounds);
    };
    const observer = new ResizeObserver(place);
    observer.observe(element);
    window.addEventListener('resize', place);
    // What slides moves the element without resizing it: the page itself as it comes in, the sidebar beside it.
    window.addEventListener('transitionend', place);
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', place);
      window.removeEventListener('transitionend', place);
      setVisible(viewId, false);
    };
  }, [viewId, reserved]);
  useEffect(() => window.qan.browserView.setVisible(viewId, !suppressed), [viewId, suppressed]);
  return state;
}
