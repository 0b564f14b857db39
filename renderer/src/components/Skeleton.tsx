import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

/** One grey bar in the place of what will come; give it a size. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      aria-hidden
      className={cn('h-3 rounded-[4px] bg-foreground/8 motion-safe:animate-pulse', className)}
      {...props}
    />
  );
}
