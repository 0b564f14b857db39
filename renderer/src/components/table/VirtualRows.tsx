import type { RowData } from '@tanstack/react-table';
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { zoomOf } from '../pageZoom.ts';
import { scrollingParent } from './scrollingParent.ts';
import type { TableRow } from './useTableModel.ts';

interface VirtualRowsProps<Data extends RowData> {
  rows: readonly TableRow<Data>[];
  rowHeight: number;
  renderRow: (row: TableRow<Data>, index: number) => ReactNode;
}

/**
 * The rows of a long table, of which only those near the screen are drawn; the table scrolls with the page around it.
 * Each row has a body of its own, so that its height can be measured together with its open detail row.
 */
export function VirtualRows<Data extends RowData>({ rows, rowHeight, renderRow }: VirtualRowsProps<Data>) {
  const top = useRef<HTMLTableSectionElement>(null);
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const [scrollMargin, setScrollMargin] = useState(0);

  // oxlint-disable-next-line react/incompatible-library -- nothing of it is handed to a memoized component
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    estimateSize: () => rowHeight,
    getItemKey: index => rows[index]!.id,
    overscan: 12,
    scrollMargin,
    // Before the scrolling element is known: one screen of rows.
    initialRect: { width: 0, height: 960 },
    useFlushSync: false,
  });

  // After every rendering, since what stands above the table can grow. The same values end it.
  // oxlint-disable-next-line react/exhaustive-deps
  useLayoutEffect(() => {
    const start = top.current!;
    const element = scroller ?? scrollingParent(start);
    setScroller(element);
    const below = start.getBoundingClientRect().top - element.getBoundingClientRect().top;
    setScrollMargin(Math.round(below / zoomOf(start) + element.scrollTop));
    keepWidths(start.closest('table')!);
  });

  const items = virtualizer.getVirtualItems();
  const before = (items[0]?.start ?? scrollMargin) - scrollMargin;
  const after = virtualizer.getTotalSize() + scrollMargin - (items.at(-1)?.end ?? scrollMargin);
  return (
    <>
      <tbody ref={top} aria-hidden>
        <tr style={{ height: before }} />
      </tbody>
      {items.map(({ key, index }) => (
        <tbody key={key} ref={virtualizer.measureElement} data-index={index}>
          {renderRow(rows[index]!, index)}
        </tbody>
      ))}
      <tbody aria-hidden>
        <tr style={{ height: after }} />
      </tbody>
    </>
  );
}

/** Other rows have other widths: a column may grow while the user scrolls, but must not jump back and forth. */
function keepWidths(table: HTMLTableElement) {
  const headers = [...(table.tHead?.rows[0]?.cells ?? [])];
  if (!headers.some(cell => 'free' in cell.dataset)) return;
  for (const cell of headers) {
    if ('free' in cell.dataset) continue;
    const width = cell.offsetWidth;
    if (width > (Number.parseFloat(cell.style.minWidth) || 0)) cell.style.minWidth = `${width}px`;
  }
}
