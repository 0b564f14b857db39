import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';
import { cn } from './classNames.ts';

interface LongListProps<Entry> {
  entries: readonly Entry[];
  keyOf: (entry: Entry) => string;
  /** Of each entry, in pixels. */
  rowHeight: number;
  /** Sets the list's greatest height. */
  className: string;
  children: (entry: Entry) => ReactNode;
}

/** From here on only the entries in sight are drawn. */
const MAX_DRAWN = 100;

/** A list that scrolls in itself, of entries that are equally high. */
export function LongList<Entry>({ entries, keyOf, rowHeight, className, children }: LongListProps<Entry>) {
  const scroller = useRef<HTMLDivElement>(null);
  const long = entries.length > MAX_DRAWN;
  // oxlint-disable-next-line react/incompatible-library -- nothing of it is handed to a memoized component
  const virtualizer = useVirtualizer({
    count: entries.length,
    enabled: long,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    overscan: 6,
  });
  const drawn = long
    ? virtualizer.getVirtualItems().map(({ index, start }) => ({ entry: entries[index]!, top: start }))
    : entries.map(entry => ({ entry, top: undefined }));
  return (
    <div ref={scroller} className={cn('overflow-x-hidden overflow-y-auto', className)}>
      <ul className="relative" style={long ? { height: virtualizer.getTotalSize() } : undefined}>
        {drawn.map(({ entry, top }) => (
          <li
            key={keyOf(entry)}
            className={cn('py-px', top !== undefined && 'absolute inset-x-0')}
            style={{ height: rowHeight, top }}
          >
            {children(entry)}
          </li>
        ))}
      </ul>
    </div>
  );
}
