/*
 * Sets an optional icon before a label on one line, where a long label is truncated.
 */
import type { ReactNode } from 'react';

export function SummaryWithIcon({ icon, label }: { icon?: ReactNode; label: string }) {
  return (
    <span className="inline-flex max-w-full min-w-0 items-center gap-1 align-bottom">
      {icon}
      <span className="truncate">{label}</span>
    </span>
  );
}
