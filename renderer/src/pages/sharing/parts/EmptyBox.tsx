import type { ReactNode } from 'react';

/** Stands in a dialog where a list would be. */
export function EmptyBox({ children }: { children: ReactNode }) {
  return (
    <p className="rounded-card border border-dashed border-border px-4 py-6 text-center text-muted-on-shell">
      {children}
    </p>
  );
}
