import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { cn } from '../classNames.ts';
import { zoomOf } from '../pageZoom.ts';

interface TooltipBoxProps {
  heading?: ReactNode;
  className?: string | undefined;
  children?: ReactNode;
}

/** From the window's edge, in pixels. */
const MARGIN = 8;
/** From the pointer, in pixels. */
const GAP = 10;

/** Where a box of some size begins: behind the pointer, before it where there is no room, and always in the window. */
export function boxStart(pointer: number, size: number, windowSize: number): number {
  const end = windowSize - MARGIN;
  const start = pointer + GAP + size > end ? pointer - GAP - size : pointer + GAP;
  return Math.max(MARGIN, Math.min(start, end - size));
}

/**
 * The box that all tooltips of charts share. It must never come between the pointer and the chart, and lies above the
 * page, so that no card cuts it off and no page grows by it.
 */
export function TooltipBox({ heading, className, children }: TooltipBoxProps) {
  const anchor = useRef<HTMLSpanElement>(null);
  const box = useRef<HTMLOutputElement>(null);
  useLayoutEffect(() => {
    // The charting library brings the anchor to the pointer only after it has measured it.
    const frame = requestAnimationFrame(() => {
      if (!anchor.current || !box.current?.showPopover) return;
      if (!box.current.matches(':popover-open')) box.current.showPopover();
      const { left, top } = anchor.current.getBoundingClientRect();
      const { offsetWidth, offsetHeight, style } = box.current;
      const zoom = zoomOf(box.current);
      style.left = `${boxStart(left, offsetWidth * zoom, window.innerWidth) / zoom}px`;
      style.top = `${boxStart(top, offsetHeight * zoom, window.innerHeight) / zoom}px`;
    });
    return () => cancelAnimationFrame(frame);
  });
  const hasHeading = heading !== undefined && heading !== null && heading !== '';
  return (
    <>
      {/* Smaller, the library would take the tooltip for empty. */}
      <span ref={anchor} className="block size-1" />
      {/* Read out while the arrow keys go from one point of a focused chart to the next. */}
      <output
        ref={box}
        popover="manual"
        className={cn(
          'pointer-events-none inset-auto m-0 w-max max-w-[min(28rem,calc(100%-3rem))] min-w-32 overflow-hidden',
          'rounded-card border border-border bg-popover px-2.5 py-2 text-caption text-foreground shadow-float',
          className,
        )}
      >
        {hasHeading && <div className="tnum mb-1 font-medium text-muted-foreground">{heading}</div>}
        {children}
      </output>
    </>
  );
}

/** The colour of a series; hollow for what is expected. */
export function Swatch({ color, hollow = false }: { color?: string | undefined; hollow?: boolean | undefined }) {
  if (hollow) {
    return <span aria-hidden className="size-2 shrink-0 rounded-full border-[1.5px]" style={{ borderColor: color }} />;
  }
  return <span aria-hidden className="size-2 shrink-0 rounded-[2px]" style={{ background: color }} />;
}
