import type { ReactNode } from 'react';
import { cn } from '../classNames.ts';

interface TooltipBoxProps {
  heading?: ReactNode;
  className?: string | undefined;
  children?: ReactNode;
}

/** The box that all tooltips of charts share. It must never come between the pointer and the chart. */
export function TooltipBox({ heading, className, children }: TooltipBoxProps) {
  const hasHeading = heading !== undefined && heading !== null && heading !== '';
  return (
    <div
      className={cn(
        'pointer-events-none w-max max-w-[min(28rem,calc(100vw-3rem))] min-w-32 rounded-card border border-border bg-popover',
        'px-2.5 py-2 text-caption text-foreground shadow-float',
        className,
      )}
    >
      {hasHeading && <div className="tnum mb-1 font-medium text-muted-foreground">{heading}</div>}
      {children}
    </div>
  );
}

/** The colour of a series. */
export function Swatch({ color }: { color?: string | undefined }) {
  return <span aria-hidden className="size-2 shrink-0 rounded-[2px]" style={{ background: color }} />;
}
