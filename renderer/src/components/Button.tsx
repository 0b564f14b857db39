/*
 * Builds a button's classes from a variant and a size and puts them on a native button or, with
 * asChild, on the caller's own element. Either way the remaining props first pass through the
 * kept-focus hook.
 */
import { Slot } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { useKeptFocus } from './useKeptFocus.ts';

/**
 * Shared by two variants, so a change here alters both.
 */
const solid = 'bg-primary text-primary-foreground shadow-[0_1px_2px_rgb(0_0_0/0.16)] hover:bg-primary/88';
/**
 * The open state keeps a button lit while the menu or popover it triggers is showing.
 */
const raised = 'bg-secondary text-foreground hover:bg-accent data-[state=open]:bg-accent';

const variants = {
  default: solid,
  emphasis: solid,
  warning: 'bg-amber-400 text-zinc-900 hover:bg-amber-300',
  destructive:
    'bg-destructive text-white shadow-[0_1px_2px_rgb(0_0_0/0.16)] hover:bg-destructive/88 [:root[data-theme=dark]_&]:text-zinc-950',
  outline: raised,
  secondary: raised,
  ghost: 'text-muted-on-shell hover:bg-accent hover:text-foreground data-[state=open]:bg-accent',
  link: 'text-primary underline-offset-4 hover:underline',
};

const sizes = {
  default: 'h-9 px-3.5',
  sm: 'h-8 rounded-[5px] px-2.5 text-[13px]',
  lg: 'h-10 px-5',
  icon: 'size-9',
};

export type ButtonVariant = keyof typeof variants;
export type ButtonSize = keyof typeof sizes;

export interface ButtonLook {
  variant?: ButtonVariant;
  size?: ButtonSize;
  className?: string;
}

/** The look of a button, for an element that must look like one without being a `Button`. */
export function buttonVariants({ variant = 'default', size = 'default', className }: ButtonLook = {}): string {
  // An icon is sized to 16 pixels only if its class names no size, so callers can set their own.
  return cn(
    'inline-flex shrink-0 items-center justify-center gap-1.5 rounded-control text-body font-medium whitespace-nowrap',
    'transition-colors duration-150 disabled:pointer-events-none disabled:opacity-50',
    '[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4',
    variants[variant],
    sizes[size],
    className,
  );
}

export type ButtonProps = ComponentProps<'button'> & ButtonLook & { asChild?: boolean };

export function Button({ variant, size, className, asChild = false, type, ...rest }: ButtonProps) {
  const look = buttonVariants({ variant, size, className });
  const props = useKeptFocus(rest);
  // The child may be a link or another element, so it gets the look and props but no button type.
  if (asChild) return <Slot.Root className={look} {...props} />;
  // A browser's own default, "submit", sends the form around any forgotten button.
  return <button type={type ?? 'button'} className={look} {...props} />;
}
