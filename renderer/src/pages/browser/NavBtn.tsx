/*
 * Draws a square, icon-sized button around its children. The title doubles as tooltip and
 * accessible name, so a child that is only an icon still has a name for screen readers.
 */
import type { ReactNode } from 'react';

interface NavBtnProps {
  title: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

export function NavBtn({ title, disabled = false, onClick, children }: NavBtnProps) {
  return (
    <button
      type="button"
      aria-label={title}
      title={title}
      disabled={disabled}
      className="grid size-8 shrink-0 place-items-center rounded-control text-muted-foreground hover:bg-accent hover:text-foreground disabled:pointer-events-none disabled:opacity-40 [&_svg]:size-4"
      onClick={onClick}
    >
      {children}
    </button>
  );
}
