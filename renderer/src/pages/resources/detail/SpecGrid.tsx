/*
 * Renders pairs of label and value as a description list, in one column or, where the container is
 * at least 520px wide, in two.
 */
import type { ReactNode } from 'react';

/**
 * The label is also the React key of its row, so it must be unique within one grid.
 */
export type Spec = readonly [label: string, value: ReactNode];

interface SpecGridProps {
  /** Empty entries are left out. */
  rows: readonly (Spec | null | undefined | false)[];
}

/** What a resource is. */
export function SpecGrid({ rows }: SpecGridProps) {
  return (
    <dl className="grid gap-x-8 @min-[520px]:grid-cols-2">
      {rows.map(
        row =>
          row && (
            <div key={row[0]} className="flex min-h-7 items-center justify-between gap-4 border-b border-rule py-1">
              <dt className="min-w-0 text-muted-foreground">{row[0]}</dt>
              <dd className="max-w-[65%] shrink-0 text-right wrap-anywhere">{row[1]}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
