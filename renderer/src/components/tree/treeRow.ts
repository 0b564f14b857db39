import { cn } from '../classNames.ts';

/**
 * A line of the tree. The brand segment marks where the user is; it stands at the panel's edge however deep the line
 * lies, so no element between the two may be positioned.
 */
export const TREE_ROW = cn(
  'flex h-7 min-w-0 items-center rounded-control text-body transition-colors duration-120 hover:bg-selected/60',
  'has-[>a[aria-current]]:bg-selected has-[>a[aria-current=page]]:font-medium',
  'has-[>a[aria-current=page]]:before:absolute has-[>a[aria-current=page]]:before:left-0',
  'has-[>a[aria-current=page]]:before:h-5 has-[>a[aria-current=page]]:before:w-0.5',
  'has-[>a[aria-current=page]]:before:bg-brand',
);

export const TREE_LINK = cn(
  'flex h-full min-w-0 flex-1 items-center gap-2 rounded-control pr-2 focus-visible:-outline-offset-2',
);

/** The lines below another one, on a rule under its caret. */
export const TREE_BRANCH = 'ml-[11px] border-l border-border pl-2';
