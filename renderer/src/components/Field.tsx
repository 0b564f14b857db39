import { type ReactNode, useEffect, useId, useRef } from 'react';
import { cn } from './classNames.ts';
import { FailureText } from './FailureText.tsx';
import { FieldLabel } from './FieldLabel.tsx';
import { prefersReducedMotion } from './prefersReducedMotion.ts';

interface FieldProps {
  label: ReactNode;
  required?: boolean;
  /** Stands below the control. */
  hint?: ReactNode;
  /** What is wrong with what was entered. */
  error?: string | undefined;
  /** Stands at the end of the label's line. */
  aside?: ReactNode;
  /** Marks the control as missing or wrong; every new attempt shakes it. */
  invalid?: boolean;
  attempt?: number;
  className?: string;
  /** The control. As a function it gets the id that its label points to; others name themselves. */
  children: ReactNode | ((id: string) => ReactNode);
}

/** A form's field: its name, its control and what helps to fill it in. */
export function Field({
  label,
  required = false,
  hint,
  error,
  aside,
  invalid = false,
  attempt = 0,
  className,
  children,
}: FieldProps) {
  const id = useId();
  const control = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!invalid || !attempt || prefersReducedMotion) return;
    const shift = [0, -4, 4, -2, 2, 0].map(x => ({ transform: `translateX(${x}px)` }));
    control.current?.animate?.(shift, { duration: 180 });
    // Only an attempt shakes: not the typing that makes the field invalid.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [attempt]);
  return (
    <div className={cn('min-w-0', className)}>
      <div className="flex items-start justify-between gap-2">
        <FieldLabel htmlFor={typeof children === 'function' ? id : undefined} required={required}>
          {label}
        </FieldLabel>
        {aside && <span className="tnum text-caption text-muted-foreground">{aside}</span>}
      </div>
      <div ref={control} className={cn(invalid && 'rounded-control ring-1 ring-destructive')}>
        {typeof children === 'function' ? children(id) : children}
      </div>
      {hint && <div className="mt-1 text-caption text-muted-foreground">{hint}</div>}
      {error && <FailureText className="mt-1 text-caption">{error}</FailureText>}
    </div>
  );
}
