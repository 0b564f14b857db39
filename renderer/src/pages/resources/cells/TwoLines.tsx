import type { ReactNode } from 'react';

/** A fact and what belongs to it. */
export function TwoLines({ first, second }: { first: ReactNode; second: string | undefined }) {
  return (
    <span className="flex flex-col leading-4">
      <span>{first || '—'}</span>
      {second && <span className="text-[11px] text-muted-foreground">{second}</span>}
    </span>
  );
}
