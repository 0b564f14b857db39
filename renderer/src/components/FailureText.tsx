import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

/** Says what went wrong, beside the field or the button that it concerns. */
export function FailureText({ className, ...props }: ComponentProps<'p'>) {
  return <p role="alert" className={cn('text-destructive wrap-anywhere select-text', className)} {...props} />;
}
