import type { ReactNode } from 'react';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';

interface PartyProps {
  name: string;
  /** The line below the name. */
  detail?: string | undefined;
  /** In place of the initial. */
  mark?: ReactNode;
}

/** A person or team with whom the user shares, in a list. */
export function Party({ name, detail, mark = <ScopeAvatar name={name || '?'} /> }: PartyProps) {
  return (
    <span className="flex min-w-0 flex-1 items-center gap-3 text-left">
      {mark}
      <span className="min-w-0 leading-[18px]">
        <span className="block truncate font-medium" title={name}>
          {name}
        </span>
        {detail && (
          <span className="block truncate text-[11px] leading-4 text-muted-foreground" title={detail}>
            {detail}
          </span>
        )}
      </span>
    </span>
  );
}
