import { LoaderCircle } from 'lucide-react';
import { cn } from './classNames.ts';

/** Turns while something works that shows nothing else of itself. */
export function Spinner({ className }: { className?: string }) {
  return <LoaderCircle aria-hidden className={cn('motion-safe:animate-spin', className)} />;
}
