/*
 * Renders a small section heading, cut off where space ends.
 */
import type { ReactNode } from 'react';

export function SectionHeader({ children }: { children: ReactNode }) {
  return <h3 className="truncate px-1 pt-1 pb-1.5 text-caption text-muted-foreground">{children}</h3>;
}
