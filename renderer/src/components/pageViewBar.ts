import { cn } from './classNames.ts';

// The look of a bar of views above a page.

export const PAGE_VIEW_BAR_FRAME = 'flex h-[46px] shrink-0 border-b border-border';

/** Its rule lies on the frame's line. */
export const PAGE_VIEW_TAB = cn(
  'relative -mb-px flex h-[38px] min-w-0 items-center gap-2 self-end border-b-2 px-1 font-medium whitespace-nowrap',
  'transition-colors duration-150 [&_svg]:size-4 [&_svg]:shrink-0',
);

export const PAGE_VIEW_TAB_ACTIVE = 'border-foreground text-foreground';

export const PAGE_VIEW_TAB_INACTIVE = 'border-transparent text-muted-foreground hover:text-foreground';
