/*
 * Puts the app's caption style on the Radix label; a caller's classes are merged in and other
 * props passed through.
 */
import { Label as LabelPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

export function Label({ className, ...props }: ComponentProps<typeof LabelPrimitive.Root>) {
  return (
    <LabelPrimitive.Root className={cn('block text-caption font-medium text-muted-foreground', className)} {...props} />
  );
}
