/*
 * A framed box for code and the monospaced text that scrolls within it.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

export const CodeBlock = part(
  'div',
  'code-block',
  'min-w-0 overflow-hidden rounded-control border border-border bg-secondary text-caption',
);

/**
 * Both modes keep spaces and line breaks. Unwrapped, a long line scrolls sideways; wrapped, it
 * breaks at any character.
 */
export function CodeBlockContent({ wrap = false, className, ...props }: ComponentProps<'pre'> & { wrap?: boolean }) {
  return (
    <pre
      data-slot="code-block-content"
      className={cn(
        'max-h-48 overflow-auto p-2 font-mono',
        wrap ? 'wrap-anywhere whitespace-pre-wrap' : 'whitespace-pre',
        className,
      )}
      {...props}
    />
  );
}
