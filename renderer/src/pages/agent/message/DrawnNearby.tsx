import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';

interface DrawnNearbyProps {
  /** It needn't be there from the start. */
  deferred: boolean;
  /** Stands in its place until it comes near, so that the text can be found. */
  text: string;
  children: ReactNode;
}

const canWait = 'ContentVisibilityAutoStateChangeEvent' in globalThis;

/**
 * Renders a part of a long conversation only when it comes near the view, so that the conversation opens quickly. The
 * browser tells when it begins to lay out the row around. What was rendered once stays.
 */
export function DrawnNearby({ deferred, text, children }: DrawnNearbyProps) {
  const [isDrawn, setDrawn] = useState(!deferred || !canWait);
  const place = useRef<HTMLParagraphElement>(null);
  // Before the first frame, whose layout already tells.
  useLayoutEffect(() => {
    if (isDrawn) return undefined;
    const row = place.current!.closest('[data-slot=message-scroller-item]');
    const look = (event: Event) => {
      if (!(event as ContentVisibilityAutoStateChangeEvent).skipped) setDrawn(true);
    };
    row?.addEventListener('contentvisibilityautostatechange', look);
    return () => row?.removeEventListener('contentvisibilityautostatechange', look);
  }, [isDrawn]);
  if (isDrawn) return children;
  return (
    <p ref={place} className="text-[15px] leading-[1.75] wrap-anywhere whitespace-pre-wrap">
      {text}
    </p>
  );
}
