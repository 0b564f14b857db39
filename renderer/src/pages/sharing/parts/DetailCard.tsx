import type { ReactNode } from 'react';

interface DetailCardProps {
  mark: ReactNode;
  /** Name and what stands below it. */
  title: ReactNode;
  actions: ReactNode;
  children: ReactNode;
}

/** Who a person or team is: the name with its actions, and below it ids and memberships in one line. */
export function DetailCard({ mark, title, actions, children }: DetailCardProps) {
  return (
    <section className="rounded-card border border-border bg-card">
      <div className="flex items-center gap-3 px-4 py-3">
        {mark}
        <div className="min-w-0 flex-1">{title}</div>
        <div className="flex shrink-0 items-center gap-3">{actions}</div>
      </div>
      <div className="flex flex-wrap items-center gap-x-10 gap-y-2 border-t border-rule px-4 py-2.5">{children}</div>
    </section>
  );
}

export function DetailTitle({ name, detail }: { name: string; detail: string }) {
  return (
    <>
      <h2 className="truncate text-base leading-5 font-semibold" title={name}>
        {name}
      </h2>
      <p className="truncate text-caption text-muted-foreground" title={detail}>
        {detail}
      </p>
    </>
  );
}

/** An id that is told to others. */
export function Meta({ label, value }: { label: string; value: string }) {
  return (
    <span className="flex min-w-0 items-center gap-3 text-caption">
      <span className="shrink-0 text-muted-foreground">{label}</span>
      <span className="truncate font-mono select-text" title={value}>
        {value}
      </span>
    </span>
  );
}
