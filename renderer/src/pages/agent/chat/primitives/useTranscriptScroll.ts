import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';

/** So near to an edge counts as being there, in pixels. */
const NEAR = 40;
/** How long after the last movement of its own the view counts as still, in milliseconds. */
const SETTLE = 300;
/** So long after a transcript has opened its parts may still find their size, in milliseconds. */
const OPENING = 1000;
/** So long after the user's wheel, finger or key the view may still move by it, in milliseconds. */
const MOMENTUM = 1000;

export interface TranscriptScrollOptions {
  /** Keeps the end in sight while the transcript grows, until the user scrolls away. */
  autoScroll: boolean;
  /** Where a transcript opens: at its end, or with its last anchor at the top. */
  defaultScrollPosition: 'end' | 'last-anchor';
}

/**
 * What the view holds on to while the transcript changes: the place where it opened, its end, or nothing but the lines
 * that the user reads, which the browser keeps in place.
 */
type Hold = 'opening' | 'end' | 'nothing';

export interface TranscriptScroll {
  viewport: React.RefObject<HTMLDivElement | null>;
  content: React.RefObject<HTMLDivElement | null>;
  isAtStart: boolean;
  isAtEnd: boolean;
  scrollTo: (edge: 'start' | 'end') => void;
}

export function useTranscriptScroll({ autoScroll, defaultScrollPosition }: TranscriptScrollOptions): TranscriptScroll {
  const viewport = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const hold = useRef<Hold>('opening');
  const [edges, setEdges] = useState({ isAtStart: true, isAtEnd: true });

  const look = useCallback(() => {
    const { scrollTop, scrollHeight, clientHeight } = viewport.current!;
    const isAtStart = scrollTop < NEAR;
    const isAtEnd = scrollHeight - scrollTop - clientHeight < NEAR;
    setEdges(now => (now.isAtStart === isAtStart && now.isAtEnd === isAtEnd ? now : { isAtStart, isAtEnd }));
  }, []);

  const scrollTo = useCallback(
    (edge: 'start' | 'end') => {
      hold.current = edge === 'end' && autoScroll ? 'end' : 'nothing';
      const view = viewport.current!;
      view.scrollTop = edge === 'end' ? view.scrollHeight : 0;
    },
    [autoScroll],
  );

  useLayoutEffect(() => {
    const view = viewport.current!;
    let ownTop = 0;
    let lastTop = 0;
    let isPressed = false;
    let steeredAt = -Infinity;
    let settled: ReturnType<typeof setTimeout> | undefined;
    let resuming: ReturnType<typeof setTimeout> | undefined;

    /** Follows the end, if it is still in sight. */
    const resume = () => {
      const isAtEnd = view.scrollHeight - view.scrollTop - view.clientHeight <= 1;
      hold.current = isAtEnd && autoScroll ? 'end' : 'nothing';
    };

    const openingTop = () => {
      const anchor = [...content.current!.querySelectorAll<HTMLElement>('[data-scroll-anchor]')].at(-1);
      if (anchor) resuming ??= setTimeout(resume, OPENING);
      // What stands in place of a conversation begins with its title.
      else if (!content.current!.querySelector('[data-message-id]')) return 0;
      return anchor && defaultScrollPosition === 'last-anchor' ? anchor.offsetTop : view.scrollHeight;
    };
    const keepPlace = () => {
      look();
      // Nothing moves under a pointer that selects.
      if (hold.current === 'nothing' || isPressed) return;
      const before = view.scrollTop;
      view.scrollTop = hold.current === 'opening' ? openingTop() : view.scrollHeight;
      ownTop = view.scrollTop;
      lastTop = ownTop;
      if (ownTop === before) return;
      view.dataset.moving = '';
      clearTimeout(settled);
      settled = setTimeout(() => delete view.dataset.moving, SETTLE);
      look();
    };
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = view;
      const rest = scrollHeight - scrollTop - clientHeight;
      const isUp = scrollTop < lastTop;
      lastTop = scrollTop;
      look();
      // Parts that find their size move the view too.
      const isSteered = isPressed || performance.now() - steeredAt < MOMENTUM;
      if (!isSteered || Math.abs(scrollTop - ownTop) <= 1) return;
      if (isUp ? rest > 1 : hold.current === 'opening' && rest >= NEAR) hold.current = 'nothing';
      else if (rest < NEAR && autoScroll) hold.current = 'end';
    };
    const steer = () => (steeredAt = performance.now());
    const press = () => (isPressed = true);
    const onClick = ({ target }: MouseEvent) => {
      if (hold.current === 'nothing' || !(target as Element).closest('button')) return;
      // What unfolds stays under the pointer.
      hold.current = 'nothing';
      clearTimeout(resuming);
      resuming = setTimeout(resume, SETTLE);
    };
    const release = () => {
      if (isPressed) steer();
      isPressed = false;
    };

    keepPlace();
    // Within the frame that changed the size, so that no frame shows another place.
    const sizes = new ResizeObserver(keepPlace);
    sizes.observe(view);
    sizes.observe(content.current!);
    const listening = new AbortController();
    const passive = { signal: listening.signal, passive: true };
    view.addEventListener('scroll', onScroll, passive);
    view.addEventListener('wheel', steer, passive);
    view.addEventListener('touchmove', steer, passive);
    view.addEventListener('keydown', steer, passive);
    view.addEventListener('pointerdown', press, passive);
    view.addEventListener('click', onClick, passive);
    window.addEventListener('pointerup', release, passive);
    window.addEventListener('pointercancel', release, passive);
    return () => {
      clearTimeout(settled);
      clearTimeout(resuming);
      sizes.disconnect();
      listening.abort();
    };
  }, [autoScroll, defaultScrollPosition, look]);

  return useMemo(() => ({ viewport, content, ...edges, scrollTo }), [edges, scrollTo]);
}
