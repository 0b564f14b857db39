import type { ReactNode } from 'react';
import { cn } from './classNames.ts';
import { PathName } from './PathName.tsx';

interface IdentityProps {
  /** A logo, an avatar. */
  mark: ReactNode;
  /** The path of a cost centre begins with "/". */
  name: string | null | undefined;
  id: string;
  /** A weight set here is the name's. */
  className?: string;
}

/** What something is called, over its id; both cut where room is short, and whole on hover. */
export function Identity({ mark, name, id, className }: IdentityProps) {
  return (
    <span className={cn('flex min-w-0 items-center gap-2.5 text-left font-medium', className)}>
      {mark}
      <span className="min-w-0">
        {name?.startsWith('/') ? (
          <PathName name={name} className="leading-[18px]" />
        ) : (
          <span title={name || id} className="block truncate leading-[18px]">
            {name || id}
          </span>
        )}
        {id && (
          <span title={id} className="block truncate font-mono text-[11px] leading-4 font-normal text-muted-foreground">
            {id}
          </span>
        )}
      </span>
    </span>
  );
}
