/*
 * Frames a panel with a header for title, mark and action, and puts the children below it in a
 * column. What overflows is clipped, so a child with long content has to scroll by itself.
 */
import type { ReactNode } from 'react';

interface SidePanelProps {
  title: string;
  /** Follows the title. */
  mark?: ReactNode;
  action?: ReactNode;
  children: ReactNode;
}

/** What stands beside the stages of a start-up. */
export function SidePanel({ title, mark, action, children }: SidePanelProps) {
  return (
    <section
      aria-label={title}
      className="flex h-full flex-col overflow-hidden rounded-card border border-border bg-card text-foreground"
    >
      <header className="flex h-10 shrink-0 items-center justify-between border-b border-rule pr-1.5 pl-4">
        <h2 className="flex items-center gap-2 font-semibold">
          {title}
          {mark}
        </h2>
        {action}
      </header>
      {children}
    </section>
  );
}
