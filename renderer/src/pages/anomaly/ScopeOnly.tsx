import type { ComponentProps, ReactNode } from 'react';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

interface ScopeOnlyProps extends ComponentProps<typeof ScopeSwitcherButton> {
  /** Why there is nothing to see of the scope. */
  children: ReactNode;
}

/** A scope without anomalies to show: the way to another one stays, since the section opens here again. */
export function ScopeOnly({ children, ...scope }: ScopeOnlyProps) {
  return (
    <div className="flex flex-col gap-3">
      <div className="rounded-card border border-border bg-card px-3 py-[6px]">
        <ScopeSwitcherButton {...scope} />
      </div>
      {children}
    </div>
  );
}
