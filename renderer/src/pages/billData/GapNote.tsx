import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

/** Names months that no agreed price covers. */
export function GapNote({ children }: { children: ReactNode }) {
  return (
    <p className="flex items-start gap-2 text-caption text-warning-ink">
      <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
      <span>{children}</span>
    </p>
  );
}
