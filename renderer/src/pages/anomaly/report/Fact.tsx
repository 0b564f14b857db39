/*
 * Stacks a small label above its content, so that the figures of a report share one look;
 * `className` is added to the outer element, for alignment or width.
 */
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

interface FactProps {
  label: string;
  children: ReactNode;
  className?: string;
}

/** A small caption above what it names. */
export function Fact({ label, children, className }: FactProps) {
  return (
    <span className={cn('flex min-w-0 flex-col', className)}>
      <span className="text-[11px] leading-4 text-muted-foreground">{label}</span>
      {children}
    </span>
  );
}
