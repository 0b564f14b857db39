import { cn } from '../classNames.ts';

/** The look of a line that can be pressed in the menus above a table. */
export const menuEntry = (className?: string) =>
  cn(
    'flex min-h-8 w-full items-center gap-2 rounded-control px-2 text-left text-body hover:bg-accent focus-visible:bg-accent',
    'focus-visible:-outline-offset-2 disabled:pointer-events-none disabled:opacity-45',
    className,
  );
