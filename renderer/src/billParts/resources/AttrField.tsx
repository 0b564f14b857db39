/*
 * Sets an icon beside a small label with the value below it; children, where given, stand in for
 * the value.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

export interface AttrFieldProps {
  icon: LucideIcon;
  label: string;
  value: string;
}

/** A property of a resource. */
export function AttrField({ icon: Icon, label, value, children }: AttrFieldProps & { children?: ReactNode }) {
  // CopyableField's button appears on hover through the group named field, so that name has to
  // stay the same in both.
  return (
    <div className="group/field flex min-w-0 items-center gap-2.5">
      <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <div className="text-[11px] leading-4 font-medium tracking-[0.04em] text-muted-foreground uppercase">
          {label}
        </div>
        <div className="flex min-w-0 items-center gap-1">
          {children ?? <span className="truncate">{value || '—'}</span>}
        </div>
      </div>
    </div>
  );
}
