import type { ReactNode } from 'react';

/** A list that takes the remaining height of its card. */
export function CardScrollList({ children }: { children: ReactNode }) {
  return <div className="min-h-0 flex-1 overflow-y-auto text-caption">{children}</div>;
}
