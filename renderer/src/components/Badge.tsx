/*
 * Draws a small pill for a short label, in a tone looked up by variant. The class builder is
 * exported too, so another element can take on the same look.
 */
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

const variants = {
  default: 'bg-primary text-primary-foreground',
  secondary: 'bg-foreground/6 text-muted-on-shell',
  outline: 'border border-border text-muted-on-shell',
  success: 'bg-success/12 text-success-ink',
  warning: 'bg-warning/12 text-warning-ink',
  info: 'bg-info/12 text-info-ink',
  destructive: 'bg-destructive/12 text-destructive-ink',
};

export type BadgeVariant = keyof typeof variants;

export function badgeVariants({ variant = 'default', className }: { variant?: BadgeVariant; className?: string } = {}) {
  return cn(
    'inline-flex h-[18px] max-w-full shrink-0 items-center gap-1 rounded-full px-2 text-[11px] leading-none font-medium',
    'whitespace-nowrap [&_svg]:size-3 [&_svg]:shrink-0',
    variants[variant],
    className,
  );
}

export function Badge({ variant, className, children, ...props }: ComponentProps<'span'> & { variant?: BadgeVariant }) {
  // Bare text in a flex box can't be cut with an ellipsis, so a string gets a span of its own.
  // Other children are rendered as they come.
  return (
    <span className={badgeVariants({ variant, className })} {...props}>
      {typeof children === 'string' ? <span className="truncate leading-4">{children}</span> : children}
    </span>
  );
}
