/*
 * Gives text fields their common look, including the states for focus, invalid and disabled, and
 * builds the one-line input on it.
 */
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

/** The look that one-line and multi-line text fields share. */
export const fieldLook = cn(
  'w-full rounded-control border border-border bg-transparent px-3 text-body text-foreground select-text',
  'placeholder:text-muted-foreground transition-colors duration-150 hover:border-muted-foreground/40',
  'focus:border-brand focus:ring-1 focus:ring-brand focus:outline-none',
  'aria-invalid:border-destructive aria-invalid:focus:ring-destructive',
  'disabled:cursor-not-allowed disabled:opacity-50 disabled:hover:border-border',
);

export function Input({ className, type = 'text', ...props }: ComponentProps<'input'>) {
  // The class name is taken out of the props and merged, so a caller's classes add to the look
  // instead of replacing it.
  return <input type={type} className={cn(fieldLook, 'h-9', className)} {...props} />;
}
