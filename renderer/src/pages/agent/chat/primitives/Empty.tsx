/*
 * Centred parts for an empty chat: a header with picture, title and description, and room below
 * for what the user can do. They are pure layout, and the caller decides which of them to nest.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

/** What stands in place of a conversation that has not begun. */
export const Empty = part(
  'div',
  'empty',
  'flex min-w-0 flex-1 flex-col items-center justify-center gap-5 p-6 text-center text-balance',
);
export const EmptyHeader = part('div', 'empty-header', 'flex max-w-96 flex-col items-center gap-2');
export const EmptyTitle = part('h3', 'empty-title', 'text-xl leading-7 font-medium');
export const EmptyDescription = part(
  'p',
  'empty-description',
  'text-body text-muted-foreground [&_a]:underline [&_a]:underline-offset-4',
);
export const EmptyContent = part('div', 'empty-content', 'flex w-full max-w-96 flex-col items-center gap-3');

/**
 * Only the icon variant draws a box. It also sizes an svg, unless that has a size class of its
 * own.
 */
export function EmptyMedia({
  variant = 'default',
  className,
  ...props
}: ComponentProps<'div'> & { variant?: 'default' | 'icon' }) {
  // The slot is called empty-icon, unlike the component, so selectors must use that name.
  return (
    <div
      data-slot="empty-icon"
      data-variant={variant}
      className={cn(
        'flex shrink-0 items-center justify-center',
        variant === 'icon' && 'size-10 rounded-card bg-secondary [&_svg:not([class*=size-])]:size-6',
        className,
      )}
      {...props}
    />
  );
}
