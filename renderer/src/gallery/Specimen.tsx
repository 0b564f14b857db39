/*
 * Lays out the samples: a grid of one or two columns holds captioned blocks.
 */
import type { ReactNode } from 'react';
import { cn } from '../components/classNames.ts';

/** One control under its name. */
export function Specimen({ name, className, children }: { name: string; className?: string; children: ReactNode }) {
  // Without min-w-0 a grid item does not shrink below its content, so long text would widen the
  // column instead of being truncated.
  return (
    <section className="min-w-0">
      <h2 className="mb-2 text-caption text-muted-foreground">{name}</h2>
      <div className={cn('flex flex-wrap items-center gap-3', className)}>{children}</div>
    </section>
  );
}

export function Specimens({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={cn('grid grid-cols-1 gap-x-6 gap-y-6 xl:grid-cols-2', className)}>{children}</div>;
}
