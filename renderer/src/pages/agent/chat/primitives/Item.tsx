/*
 * Parts of a card row: media at the left, title and description in the middle, actions at the
 * right. Item sets the frame and the spacing, and the rest are laid out by its flex box.
 */
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

interface ItemProps extends ComponentProps<'div'> {
  /**
   * Changes no class here; it only appears as data-variant, for selectors outside.
   */
  variant?: string;
  /**
   * Sets gap and padding alone; the text keeps its size.
   */
  size?: 'default' | 'sm';
}

/** A card row: what it is, and what can be done with it. */
export function Item({ variant = 'default', size = 'default', className, ...props }: ItemProps) {
  return (
    <div
      data-slot="item"
      data-variant={variant}
      data-size={size}
      className={cn(
        'flex w-full min-w-0 items-center rounded-card border border-border',
        size === 'sm' ? 'gap-2 p-2.5' : 'gap-3 p-3.5',
        className,
      )}
      {...props}
    />
  );
}

/**
 * As in Item, the variant is only an attribute. The box never shrinks, however long the text
 * beside it.
 */
export function ItemMedia({ variant = 'default', className, ...props }: ComponentProps<'div'> & { variant?: string }) {
  return (
    <div
      data-slot="item-media"
      data-variant={variant}
      className={cn(
        'flex size-8 shrink-0 items-center justify-center rounded-control bg-secondary [&_svg]:size-4',
        className,
      )}
      {...props}
    />
  );
}

/**
 * Takes the width that media and actions leave.
 */
export const ItemContent = part('div', 'item-content', 'flex min-w-0 flex-1 flex-col gap-0.5');
export const ItemTitle = part('div', 'item-title', 'font-medium');
export const ItemDescription = part('p', 'item-description', 'text-caption text-muted-foreground');
export const ItemActions = part('div', 'item-actions', 'flex shrink-0 items-center gap-2');
