/*
 * Puts a caption above a control, which must bring its own accessible name.
 */
import type { ReactNode } from 'react';

export function FilterField({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <div className="mb-1.5 text-caption text-muted-foreground">{label}</div>
      {children}
    </div>
  );
}
