import { Users } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';

/** Stands for a team where people have their initial. */
export function TeamMark({ className }: { className?: string }) {
  return (
    <span
      aria-hidden
      className={cn(
        'flex size-7 shrink-0 items-center justify-center rounded-full bg-foreground/6 text-muted-on-shell',
        className,
      )}
    >
      <Users className="size-1/2" />
    </span>
  );
}
