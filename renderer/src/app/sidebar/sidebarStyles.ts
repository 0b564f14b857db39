import { cn } from '#page/components/classNames.ts';

/** A line of the sidebar. The brand segment at the window's edge marks where the user is. */
export const sidebarRow = (active: boolean, className?: string) =>
  cn(
    'relative flex h-8 w-full items-center gap-2.5 rounded-control px-2 text-left transition-colors duration-120',
    'focus-visible:-outline-offset-2',
    active
      ? 'bg-selected font-medium text-foreground before:absolute before:-left-2 before:h-5 before:w-0.5 before:bg-brand'
      : 'text-muted-on-shell hover:bg-selected/60 hover:text-foreground',
    className,
  );

/** The same as a square with an icon alone. */
export const railButton = (active: boolean) => sidebarRow(active, 'w-8 justify-center px-0');
