import type { ReactNode } from 'react';
import { Identity } from '#page/components/Identity.tsx';

interface NamedThingProps {
  name: string;
  id: string;
  /** An icon or an avatar. */
  leading: ReactNode;
}

/** A name with its id below, both whole when pointed at. */
export function NamedThing({ name, id, leading }: NamedThingProps) {
  return (
    <Identity
      className="flex-1 font-semibold"
      name={name || '—'}
      id={id}
      mark={
        <span className="flex size-8 shrink-0 items-center justify-center rounded-control text-muted-foreground [&>svg]:size-4">
          {leading}
        </span>
      }
    />
  );
}
