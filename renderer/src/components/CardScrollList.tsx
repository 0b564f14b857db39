import type { ReactNode } from 'react';
import { cn } from './classNames.ts';

interface CardScrollListProps {
  label?: ReactNode;
  count?: number | string;
  className?: string;
  children?: ReactNode;
}

/** A list that takes the remaining height of its card. */
export function CardScrollList({ label, count, className, children }: CardScrollListProps) {
  return (
    <div className={cn('flex min-h-0 flex-1 flex-col', className)}>
      {label && (
        <div className="flex shrink-0 items-center justify-between gap-2 border-b border-rule pb-1.5 text-[11px] leading-4 text-muted-foreground">
          <span className="truncate font-medium uppercase">{label}</span>
          {count !== undefined && <span className="tnum shrink-0">{count}</span>}
        </div>
      )}
      <div className="min-h-0 flex-1 overflow-y-auto text-caption">{children}</div>
    </div>
  );
}
