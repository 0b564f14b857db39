import { cn } from '#page/components/classNames.ts';

/** The one look of the title bar's icon buttons. */
export const TRIGGER_BTN = cn(
  'app-no-drag grid size-7 shrink-0 place-items-center rounded-control text-muted-on-shell transition-colors duration-120',
  'hover:bg-accent hover:text-foreground data-[state=open]:bg-accent data-[state=open]:text-foreground',
);
