import { type ReactNode, useId } from 'react';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';

interface FormFieldProps {
  label: string;
  required?: boolean;
  hint?: string;
  children: ReactNode;
}

/** One field of a subscription form, below its name. */
export function FormField({ label, required = false, hint, children }: FormFieldProps) {
  const labelId = useId();
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a fieldset draws its legend into its border
    <div role="group" aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1.5">
      <span id={labelId} className="text-caption font-medium text-muted-on-shell">
        {label}
        {required && <span className="ml-0.5 text-destructive">{'*'}</span>}
      </span>
      {children}
      {hint && <span className="text-caption text-muted-foreground">{hint}</span>}
    </div>
  );
}

export function FormSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-3">
      <h3 className="text-[11px] font-medium tracking-[0.04em] text-muted-foreground uppercase">{title}</h3>
      {children}
    </section>
  );
}

export const FormPanel = ({ children, className }: { children: ReactNode; className?: string }) => (
  <div className={cn('rounded-card border border-border px-3 py-2.5', className)}>{children}</div>
);

export function FormSkeleton() {
  return (
    <div aria-hidden className="flex flex-col gap-5">
      {[1, 2, 3].map(row => (
        <div key={row} className="flex flex-col gap-2">
          <Skeleton className="w-28" />
          <Skeleton className="h-9" />
        </div>
      ))}
    </div>
  );
}
