import type { ReactNode } from 'react';

interface OverviewCardProps {
  title: string;
  /** At the right end of the title's line. */
  aside?: ReactNode;
  children: ReactNode;
}

/** One of the four figures above a cluster's charts. */
export function OverviewCard({ title, aside, children }: OverviewCardProps) {
  return (
    <section
      aria-label={title}
      className="flex min-w-0 flex-col rounded-card border border-border bg-card px-4 pt-3 pb-4 shadow-[0_1px_2px_rgb(0_0_0/0.03)]"
    >
      <div className="flex min-h-5 items-center justify-between gap-2 text-caption text-muted-foreground">
        <h3 className="truncate">{title}</h3>
        {aside}
      </div>
      {children}
    </section>
  );
}
