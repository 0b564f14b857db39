/*
 * Provides the parts of a card as thin wrappers around a div that add classes and pass other props
 * through. Header and action work as a pair: the action marks itself with a data-slot, and the
 * header's grid reacts to that mark.
 */
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

export function Card({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      className={cn(
        'flex flex-col gap-4 rounded-card border border-border bg-card py-4 text-foreground shadow-[0_1px_2px_rgb(0_0_0/0.03)]',
        className,
      )}
      {...props}
    />
  );
}

/** Title and description on the left, a `CardAction` at the top right. */
export function CardHeader({ className, ...props }: ComponentProps<'div'>) {
  // The second column exists only while a card action is inside; without one, the title and
  // description use the full width.
  return (
    <div
      className={cn(
        'grid auto-rows-min grid-cols-[minmax(0,1fr)] items-start gap-x-3 gap-y-0.5 px-4',
        'has-data-[slot=card-action]:grid-cols-[minmax(0,1fr)_auto]',
        className,
      )}
      {...props}
    />
  );
}

export function CardTitle({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('tnum text-lg leading-6 font-semibold tracking-[-0.01em]', className)} {...props} />;
}

export function CardDescription({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('text-caption text-muted-foreground', className)} {...props} />;
}

export function CardAction({ className, ...props }: ComponentProps<'div'>) {
  // The header's selector looks for this slot name, so both must change together. Spanning two
  // rows keeps the action beside title and description.
  return (
    <div
      data-slot="card-action"
      className={cn('col-start-2 row-span-2 row-start-1 self-start justify-self-end', className)}
      {...props}
    />
  );
}

export function CardContent({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('px-4', className)} {...props} />;
}

export function CardFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex items-center gap-2 px-4', className)} {...props} />;
}
