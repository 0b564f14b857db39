import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

interface SectionProps {
  title: string;
  icon: LucideIcon;
  /** At the end of the heading. */
  action?: ReactNode;
  children: ReactNode;
}

/** A titled card of a form or of an account's page. */
export function Section({ title, icon: Icon, action, children }: SectionProps) {
  return (
    <section className="rounded-card border border-border bg-card">
      <div className="flex min-h-10 items-center gap-2 border-b border-rule py-1 pr-2 pl-4">
        <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <h2 className="min-w-0 flex-1 truncate text-title font-semibold">{title}</h2>
        {action}
      </div>
      <div className="flex flex-col gap-4 p-4">{children}</div>
    </section>
  );
}
