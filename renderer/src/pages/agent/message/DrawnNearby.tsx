import { type ReactNode, useEffect, useRef, useState } from 'react';

/** So far above and below the view content is drawn ahead of the scrolling. */
const AHEAD = '1200px 0px';

interface DrawnNearbyProps {
  /** It needn't be there from the start. */
  deferred: boolean;
  /** Stands in its place until it comes near, so that the text can be found. */
  text: string;
  children: ReactNode;
}

/** Spares a long conversation's opening all that is far from the view. What was drawn once stays. */
export function DrawnNearby({ deferred, text, children }: DrawnNearbyProps) {
  const [isDrawn, setDrawn] = useState(!deferred || typeof IntersectionObserver === 'undefined');
  const place = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    if (isDrawn) return undefined;
    const root = place.current!.closest('[data-slot=message-scroller-viewport]');
    const observer = new IntersectionObserver(entries => entries.at(-1)?.isIntersecting && setDrawn(true), {
      root,
      rootMargin: AHEAD,
    });
    observer.observe(place.current!);
    return () => observer.disconnect();
  }, [isDrawn]);
  if (isDrawn) return children;
  return (
    <p ref={place} className="text-[15px] leading-[1.75] wrap-anywhere whitespace-pre-wrap">
      {text}
    </p>
  );
}
