import type { ReactNode } from 'react';

interface NamedThingProps {
  name: string;
  id: string;
  /** An icon or an avatar. */
  leading: ReactNode;
}

/** A name with its id below, both whole when pointed at. */
export function NamedThing({ name, id, leading }: NamedThingProps) {
  return (
    <span className="flex min-w-0 flex-1 items-center gap-2.5">
      <span className="flex size-8 shrink-0 items-center justify-center rounded-control text-muted-foreground [&>svg]:size-4">
        {leading}
      </span>
      <span className="min-w-0">
        <span title={name} className="block truncate font-semibold">
          {name || '—'}
        </span>
        {id && (
          <span title={id} className="block truncate font-mono text-[11px] leading-4 text-muted-foreground">
            {id}
          </span>
        )}
      </span>
    </span>
  );
}
