/*
 * Lays out the messages of a conversation and the bubbles in them. The outer parts write their
 * side and variant into data attributes, and the inner parts style themselves by these through
 * Tailwind's named groups. So no props or context pass between them, but an inner part needs its
 * outer one around it.
 */
import { Slot } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

interface AlignProps {
  align?: 'start' | 'end';
}

/** A full-width row of the conversation. */
export function Message({ align = 'start', className, ...props }: ComponentProps<'div'> & AlignProps) {
  // The end side reverses the row, so an avatar placed first in the markup stands at the right
  // edge.
  return (
    <div
      data-slot="message"
      data-align={align}
      className={cn('group/message flex w-full min-w-0 gap-2', align === 'end' && 'flex-row-reverse', className)}
      {...props}
    />
  );
}

/**
 * Reads the side from the Message around it; outside of one its children keep to the start.
 */
export const MessageContent = part(
  'div',
  'message-content',
  'flex min-w-0 flex-1 flex-col gap-1.5 wrap-break-word group-data-[align=end]/message:items-end',
);

/** As wide as its content, up to most of the row. */
export function Bubble({
  variant = 'default',
  align = 'start',
  className,
  ...props
}: ComponentProps<'div'> & AlignProps & { variant?: BubbleVariant }) {
  // A ghost bubble has no box to set it apart and may fill the row; the others stop at 80%.
  return (
    <div
      data-slot="bubble"
      data-variant={variant}
      data-align={align}
      className={cn(
        'group/bubble flex w-fit min-w-0 flex-col',
        variant === 'ghost' ? 'max-w-full' : 'max-w-[80%]',
        align === 'end' && 'self-end',
        className,
      )}
      {...props}
    />
  );
}

type BubbleVariant = 'default' | 'secondary' | 'muted' | 'tinted' | 'outline' | 'ghost' | 'destructive';

/**
 * Each class is written out in full, as Tailwind finds classes by scanning the source and would
 * miss names put together at run time.
 */
const looksByBubble = [
  'group-data-[variant=default]/bubble:bg-primary group-data-[variant=default]/bubble:text-primary-foreground',
  'group-data-[variant=secondary]/bubble:bg-secondary',
  'group-data-[variant=muted]/bubble:bg-secondary',
  'group-data-[variant=tinted]/bubble:bg-brand/10',
  'group-data-[variant=outline]/bubble:border group-data-[variant=outline]/bubble:border-border',
  'group-data-[variant=outline]/bubble:bg-background',
  'group-data-[variant=ghost]/bubble:rounded-none group-data-[variant=ghost]/bubble:p-0',
  'group-data-[variant=destructive]/bubble:bg-destructive/10',
  'group-data-[variant=destructive]/bubble:text-destructive-ink',
];

/** The box itself, or with `asChild` its look on the one child. */
export function BubbleContent({ asChild = false, className, ...props }: ComponentProps<'div'> & { asChild?: boolean }) {
  // Slot merges these props into its child, so asChild needs exactly one element there.
  const Box = asChild ? Slot.Root : 'div';
  return (
    <Box
      data-slot="bubble-content"
      className={cn('min-w-0 rounded-card px-3.5 py-2 wrap-break-word', looksByBubble, className)}
      {...props}
    />
  );
}
