import type { ReactNode } from 'react';
import { cn } from './classNames.ts';

interface CardHeadingProps {
  title: string;
  /** In front of the title. */
  icon?: ReactNode;
  className?: string;
  /** Follows the title. */
  children?: ReactNode;
}

/** The title of a card whose content begins at its edges, in a line of its own. */
export function CardHeading({ title, icon, className, children }: CardHeadingProps) {
  return (
    <div className={cn('flex min-h-10 shrink-0 items-center gap-2 border-b border-rule px-4 py-1', className)}>
      {icon}
      <h2 className="text-title font-semibold">{title}</h2>
      {children}
    </div>
  );
}
