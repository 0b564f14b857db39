/*
 * Draws a bordered section with a heading row and, below it, whatever children it is given. The
 * row wraps, so actions move under a title that leaves them no room.
 */
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

interface BillCardProps {
  title: string;
  /**
   * False or missing draws no second line, so callers may pass `condition && text`.
   */
  subtitle?: ReactNode;
  /** At the right end of the title's line. */
  actions?: ReactNode;
  /**
   * Added after the card's own classes.
   */
  className?: string | undefined;
  children?: ReactNode;
}

/** A titled card of a bill view. */
export function BillCard({ title, subtitle, actions, className, children }: BillCardProps) {
  return (
    <section
      aria-label={title}
      className={cn(
        'flex min-w-0 flex-col rounded-card border border-border bg-card shadow-[0_1px_2px_rgb(0_0_0/0.03)]',
        className,
      )}
    >
      <div className="flex min-h-10 shrink-0 flex-wrap items-center gap-x-3 gap-y-1 px-4 py-2">
        <div className="min-w-24 flex-1">
          <h3 className="text-title font-semibold wrap-anywhere">{title}</h3>
          {subtitle && <div className="tnum text-caption text-muted-foreground">{subtitle}</div>}
        </div>
        {actions}
      </div>
      {children}
    </section>
  );
}
