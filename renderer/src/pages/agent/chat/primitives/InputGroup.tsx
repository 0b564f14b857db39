import type { ComponentProps } from 'react';
import { Button, type ButtonProps } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

/** Frames the question's text area with its rows of controls. */
export const InputGroup = part(
  'div',
  'input-group',
  'flex w-full min-w-0 flex-col rounded-card border border-border bg-card transition-colors duration-120 focus-within:border-brand/70',
  { role: 'group' },
);

interface InputGroupAddonProps extends ComponentProps<'div'> {
  /** Below the text area, or above it. */
  align?: 'block-end' | 'block-start';
}

/** A row of controls. A click beside them goes to the text area. */
export function InputGroupAddon({ align = 'block-end', className, onClick, ...props }: InputGroupAddonProps) {
  return (
    // For the pointer alone: the keyboard reaches the text area itself.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      data-slot="input-group-addon"
      data-align={align}
      className={cn(
        'flex w-full cursor-text items-center gap-1 px-2 select-none',
        align === 'block-end' ? 'order-last pb-2' : 'order-first pt-2',
        className,
      )}
      onClick={event => {
        if (!(event.target as Element).closest('button')) {
          event.currentTarget.parentElement?.querySelector('textarea')?.focus();
        }
        onClick?.(event);
      }}
      {...props}
    />
  );
}

export function InputGroupTextarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="input-group-control"
      className={cn(
        'min-h-[62px] w-full min-w-0 resize-none bg-transparent px-3.5 pt-3 pb-1 outline-none placeholder:text-muted-foreground',
        className,
      )}
      {...props}
    />
  );
}

export function InputGroupButton({ variant = 'ghost', className, ...props }: ButtonProps) {
  return (
    <Button
      data-slot="input-group-button"
      variant={variant}
      size="icon"
      className={cn('size-8', className)}
      {...props}
    />
  );
}
