/*
 * Draws a thin bar filled to a percentage, with the same clamped number given to Radix and to the
 * bar's width.
 */
import { Progress as ProgressPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

type ProgressProps = Omit<ComponentProps<typeof ProgressPrimitive.Root>, 'value'> & {
  /** A percentage. */
  value?: number | null | undefined;
};

export function Progress({ className, value, ...props }: ProgressProps) {
  // 130 becomes 100 and -5 becomes 0. Null, undefined, NaN and infinities count as 0, so the bar
  // is never in Radix's indeterminate state.
  const percent = Number.isFinite(value) ? Math.min(100, Math.max(0, value!)) : 0;
  return (
    <ProgressPrimitive.Root
      value={percent}
      className={cn('relative h-1 w-full overflow-hidden rounded-full bg-foreground/10', className)}
      {...props}
    >
      <ProgressPrimitive.Indicator
        className="h-full rounded-full bg-brand transition-[width] duration-180"
        style={{ width: `${percent}%` }}
      />
    </ProgressPrimitive.Root>
  );
}
