import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonProps } from './Button.tsx';
import { Spinner } from './Spinner.tsx';

export interface WorkButtonProps extends ButtonProps {
  Icon?: LucideIcon;
  /** It works right now. */
  working: boolean;
}

/** A button that shows that its work goes on. */
export function WorkButton({ Icon, working, children, ...button }: WorkButtonProps) {
  return (
    <Button data-press-once="" data-working={working || undefined} {...button}>
      {working ? <Spinner /> : Icon && <Icon aria-hidden />}
      {children}
    </Button>
  );
}
