import type { ReactNode } from 'react';

/** One figure in a tooltip that lists several. */
export function TooltipLine({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex justify-between gap-4 leading-5">
      <span className="text-muted-foreground">{label}</span>
      <span className="tnum shrink-0">{children}</span>
    </div>
  );
}
