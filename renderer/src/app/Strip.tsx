/*
 * The caller brings colours and content; an output element has the role of a status, so screen
 * readers announce its changes.
 */
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

/** One line above all views. */
export function Strip({ className, children }: { className: string; children: ReactNode }) {
  return (
    <output className={cn('flex h-7 shrink-0 items-center justify-center gap-2 px-4 text-caption', className)}>
      {children}
    </output>
  );
}
