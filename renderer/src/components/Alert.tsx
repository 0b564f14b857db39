/*
 * Draws a message box with an optional title and description, in a tone picked from a table of
 * class strings. The table's keys also form the variant type, so a new tone needs only a new entry
 * there.
 */
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

const variants = {
  default: 'border-border bg-card text-foreground',
  success: 'border-success/25 bg-success/8 text-success-ink',
  warning: 'border-warning/25 bg-warning/8 text-warning-ink',
  info: 'border-info/25 bg-info/8 text-info-ink',
  destructive: 'border-destructive/25 bg-destructive/8 text-destructive-ink',
};

export type AlertVariant = keyof typeof variants;

export function alertVariants({ variant = 'default', className }: { variant?: AlertVariant; className?: string } = {}) {
  // A second column exists only when an svg is a direct child; the icon then spans two rows, so
  // title and description stack beside it.
  return cn(
    'grid w-full grid-cols-[minmax(0,1fr)] gap-y-0.5 rounded-card border px-3 py-2.5 text-body',
    'has-[>svg]:grid-cols-[16px_minmax(0,1fr)] has-[>svg]:gap-x-2.5 [&>svg]:row-span-2 [&>svg]:mt-0.5 [&>svg]:size-4',
    variants[variant],
    className,
  );
}

export function Alert({ variant, className, ...props }: ComponentProps<'div'> & { variant?: AlertVariant }) {
  // The role comes before the spread, so a caller can replace it.
  return <div role="alert" className={alertVariants({ variant, className })} {...props} />;
}

export function AlertTitle({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('font-medium', className)} {...props} />;
}

export function AlertDescription({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('text-caption wrap-anywhere', className)} {...props} />;
}
