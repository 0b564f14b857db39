import type { ReactNode } from 'react';

interface ZoneProps {
  title: string;
  sub?: string | undefined;
  children: ReactNode;
}

/** A titled part of what a resource opens into. */
export function Zone({ title, sub, children }: ZoneProps) {
  return (
    <section className="mb-4 min-w-0 last:mb-0">
      <h4 className="mb-2 flex items-center gap-2 text-[11px] leading-4">
        <span aria-hidden className="h-3 w-0.5 rounded-full bg-brand" />
        <span className="font-semibold tracking-[0.04em] uppercase">{title}</span>
        {sub && <span className="text-muted-foreground">{`· ${sub}`}</span>}
      </h4>
      {children}
    </section>
  );
}

/** Zones side by side where the panel has room. */
export const ZonePair = ({ children }: { children: ReactNode }) => (
  <div className="mb-4 grid gap-x-8 gap-y-4 last:mb-0 @min-[720px]:grid-cols-2 [&>section]:mb-0">{children}</div>
);
