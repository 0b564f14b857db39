import type { ReactNode } from 'react';

/** Marks the workspace that is worked in. */
export function CurrentPill({ children }: { children: ReactNode }) {
  return (
    <span className="flex h-[22px] shrink-0 items-center rounded-full bg-brand/12 px-2.5 text-[11px] font-medium text-brand-ink">
      {children}
    </span>
  );
}
