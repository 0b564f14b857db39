import { type RefObject, useEffect, useState } from 'react';
import { prefersReducedMotion } from '#page/components/prefersReducedMotion.ts';
import type { PaneGroup } from '../context/paneModel.ts';

/** Brings the active tab into a row that may be too long for its tabs, and tells which way it can be scrolled. */
export function useRowScroll(row: RefObject<HTMLElement | null>, { tabs, activeId }: PaneGroup, stripWidth: number) {
  const [can, setCan] = useState({ left: false, right: false });
  const count = tabs.length;

  // Not when a tab is closed: who closes one after another far from the active tab wants to stay there.
  useEffect(() => {
    const frame = row.current!.getBoundingClientRect();
    const box = row.current!.querySelector('[data-active="true"]')?.getBoundingClientRect();
    if (!box) return;
    // By hand: scrollIntoView would also move what holds the row.
    if (box.left < frame.left) row.current!.scrollBy({ left: box.left - frame.left });
    else if (box.right > frame.right) row.current!.scrollBy({ left: box.right - frame.right });
  }, [row, stripWidth, activeId]);

  useEffect(() => {
    const scrolled = row.current!;
    const measure = () => {
      const { scrollLeft, scrollWidth, clientWidth } = scrolled;
      const left = scrollLeft > 1;
      const right = scrollWidth - clientWidth - scrollLeft > 1;
      setCan(now => (now.left === left && now.right === right ? now : { left, right }));
    };
    measure();
    scrolled.addEventListener('scroll', measure, { passive: true });
    return () => scrolled.removeEventListener('scroll', measure);
  }, [row, stripWidth, count, activeId]);

  const by = (left: number) => row.current?.scrollBy({ left, behavior: prefersReducedMotion ? 'instant' : 'smooth' });
  return { ...can, by };
}
