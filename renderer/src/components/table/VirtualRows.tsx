import type { RowData } from '@tanstack/react-table';
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { registerLongTable } from './longTables.ts';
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
  // oxlint-disable-next-line react-hooks/exhaustive-deps
  useLayoutEffect(() => {
    const start = top.current!;
    const element = scroller ?? scrollingParent(start);
    setScroller(element);
    setScrollMargin(
      Math.round(start.getBoundingClientRect().top - element.getBoundingClientRect().top + element.scrollTop),
    );
    keepWidths(start.closest('table')!);
  });

  const [drawsAll, setDrawsAll] = useState(false);
  useLayoutEffect(() => {
    return registerLongTable(top.current!.closest('table')!, all => flushSync(() => setDrawsAll(all)));
  }, []);

  const seen = virtualizer.getVirtualItems();
  const items = drawsAll ? rows.map(({ id: key }, index) => ({ key, index })) : seen;
  const before = drawsAll ? 0 : (seen[0]?.start ?? scrollMargin) - scrollMargin;
  const after = drawsAll ? 0 : virtualizer.getTotalSize() - ((seen.at(-1)?.end ?? scrollMargin) - scrollMargin);
  return (
    <>
      <tbody ref={top} aria-hidden data-undrawn={before > 0 ? '' : undefined}>
        <tr style={{ height: before }} />
      </tbody>
      {items.map(item => (
        <tbody key={item.key} ref={drawsAll ? undefined : virtualizer.measureElement} data-index={item.index}>
          {renderRow(rows[item.index]!, item.index)}
        </tbody>
      ))}
      <tbody aria-hidden data-undrawn={after > 0 ? '' : undefined}>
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
