import type { ReactNode } from 'react';

/** A label with its figure, as a line of a card's list. */
export function Row({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="flex items-baseline justify-between gap-3 text-caption">
      <dt className="min-w-0 truncate text-muted-foreground">{label}</dt>
      <dd className="tnum shrink-0">{value}</dd>
    </div>
  );
}
