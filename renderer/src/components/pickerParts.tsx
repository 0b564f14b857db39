import { useVirtualizer } from '@tanstack/react-virtual';
import { ChevronDown, Search } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { cn } from './classNames.ts';
import { CheckIcon } from './table/CheckIcon.tsx';

// The parts that the pickers share.

/** The look of a closed picker. */
export const pickerTrigger = cn(
  'group flex min-h-10 w-full items-center gap-2 rounded-control border border-transparent bg-secondary px-3 text-left',
  'text-body text-foreground transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent',
  'disabled:cursor-not-allowed disabled:opacity-60 disabled:hover:bg-secondary',
);

export const pickerPanel = 'w-[calc(var(--radix-popover-trigger-width)/var(--page-zoom,1))] max-w-[calc(100vw-16px)]';

export function PickerChevron() {
  return (
    <ChevronDown
      aria-hidden
      className="ml-auto size-4 shrink-0 text-muted-on-shell transition-transform duration-150 group-data-[state=open]:rotate-180"
    />
  );
}

export function TickBox({ ticked, className }: { ticked: boolean; className?: string | undefined }) {
  return (
    <span
      aria-hidden
      className={cn(
        'flex size-4 shrink-0 items-center justify-center rounded-[4px] border',
        ticked ? 'border-brand bg-brand text-brand-foreground' : 'border-muted-foreground/50',
        className,
      )}
    >
      {ticked && <CheckIcon />}
    </span>
  );
}

/** A search is done while typing: Enter must not submit the form around it. */
export function keepFromSubmitting(event: KeyboardEvent) {
  if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.preventDefault();
}

export function SearchField({ className, onKeyDown, ...props }: ComponentProps<'input'>) {
  return (
    <div className="relative min-w-0 flex-1">
      <Search
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
      />
      <input
        type="text"
        aria-label={props.placeholder}
        className={cn(
          'h-9 w-full bg-transparent pr-3 pl-9 text-body text-foreground select-text placeholder:text-muted-foreground',
          // In a panel that has just opened for it the caret is enough.
          'rounded-[5px] ring-brand ring-inset focus:outline-none [&:focus:not([data-popover-content]_*,[role=menu]_*)]:ring-1',
          className,
        )}
        onKeyDown={event => {
          onKeyDown?.(event);
          keepFromSubmitting(event);
        }}
        {...props}
      />
    </div>
  );
}

/** For the search field over a list of single choices: Enter takes the marked row. */
export const takesMarked = {
  'data-takes-marked': '',
  onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // The form around it would be sent.
    event.preventDefault();
    const picker = event.currentTarget.closest('[data-popover-content], search');
    picker?.querySelector<HTMLElement>('[data-marked]')?.click();
  },
};

interface PickerRowProps extends ComponentProps<'button'> {
  /** The first match, which Enter takes while the user types. */
  marked?: boolean;
}

/** A row of a picker's list; the arrow keys move between such rows. */
export function PickerRow({ marked = false, className, ...props }: PickerRowProps) {
  return (
    <button
      type="button"
      data-picker-row=""
      data-marked={marked ? '' : undefined}
      className={cn(
        'flex min-h-8 w-full items-center gap-2.5 rounded-control px-2 py-1 text-left text-body',
        'hover:bg-accent focus-visible:bg-accent focus-visible:-outline-offset-2',
        className,
        marked && '[:is([data-popover-content],search):has([data-takes-marked]:focus)_&]:bg-accent',
      )}
      {...props}
    />
  );
}

/** Moves the focus between the rows inside the element that listens, from a search field down into them and back. */
export function moveWithArrows(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  // React also hands on the keys of menus that were opened from here, though these stand elsewhere in the page.
  if (!step || event.nativeEvent.isComposing || !event.currentTarget.contains(event.target as Node)) return;
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input, [data-picker-row]:not(:disabled)')];
  const next = stops[stops.indexOf(event.target as HTMLElement) + step];
  if (!next) return;
  event.preventDefault();
  next.focus();
}

/** A list this short is drawn whole. */
const WHOLE_LIST = 100;

const scrolling = 'overflow-y-auto overscroll-contain p-1';

interface PickerListProps<Item> extends Omit<ComponentProps<'div'>, 'children'> {
  items: readonly Item[];
  /** In pixels, as a first guess. */
  rowHeight: number;
  children: (item: Item) => ReactNode;
}

/** A scrolling list; of thousands of rows it draws those in sight. */
export function PickerList<Item>(props: PickerListProps<Item>) {
  if (props.items.length > WHOLE_LIST) return <ListInSight {...props} />;
  const { items, rowHeight: _, className, children, ...rest } = props;
  return (
    <div className={cn(scrolling, className)} {...rest}>
      {items.map(children)}
    </div>
  );
}

function ListInSight<Item>({ items, rowHeight, className, children, ...props }: PickerListProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  // oxlint-disable-next-line react/incompatible-library -- nothing here is memoized
  const rows = useVirtualizer({
    count: items.length,
    getScrollElement: () => box.current,
    estimateSize: () => rowHeight,
    overscan: 8,
  });
  return (
    <div ref={box} className={cn(scrolling, className)} {...props}>
      <div className="relative" style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(row => (
          <div
            key={row.key}
            ref={rows.measureElement}
            data-index={row.index}
            className="absolute inset-x-0 top-0"
            style={{ transform: `translateY(${row.start}px)` }}
          >
            {children(items[row.index]!)}
          </div>
        ))}
      </div>
    </div>
  );
}
