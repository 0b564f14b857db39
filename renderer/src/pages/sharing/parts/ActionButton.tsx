/*
 * A button with an icon and a label that shrinks to the icon alone when space is short.
 */
import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonProps } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';

interface ActionButtonProps extends Omit<ButtonProps, 'children'> {
  Icon: LucideIcon;
  label: string;
  /** Only the icon has room. */
  compact: boolean;
}

/**
 * When compact, the label moves to `aria-label` and `title`, so the button still has a name. The
 * caller's props are spread last and win over both.
 */
export function ActionButton({ Icon, label, compact, className, ...button }: ActionButtonProps) {
  return (
    <Button
      className={cn(compact && 'px-2.5', className)}
      {...(compact && { 'aria-label': label, title: label })}
      {...button}
    >
      <Icon aria-hidden />
      {!compact && label}
    </Button>
  );
}
