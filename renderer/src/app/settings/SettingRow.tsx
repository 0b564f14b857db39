/*
 * Lays out one settings line, with label and optional description on the left and controls on the
 * right. The controls wrap below when space is short, and the last row drops its border.
 */
import type { ReactNode } from 'react';

interface SettingRowProps {
  label: ReactNode;
  description?: ReactNode;
  /** The controls. */
  children?: ReactNode;
}

export function SettingRow({ label, description, children }: SettingRowProps) {
  return (
    <div className="flex min-h-14 flex-wrap items-center justify-between gap-x-6 gap-y-2 border-b border-rule py-3 last:border-b-0">
      <div className="min-w-0 flex-1 basis-56">
        <div className="font-medium">{label}</div>
        {description && <div className="mt-0.5 text-caption text-muted-foreground">{description}</div>}
      </div>
      {children && <div className="flex shrink-0 items-center gap-3">{children}</div>}
    </div>
  );
}
