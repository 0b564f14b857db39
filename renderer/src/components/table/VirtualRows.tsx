import type { RowData } from '@tanstack/react-table';
import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { Fragment, type ReactNode, type Ref, useLayoutEffect, useRef, useState } from 'react';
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
    rangeExtractor: range => withSelected(top.current, range),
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

  const seen = virtualizer.getVirtualItems();
  const items = seen.map(({ key, index, start }, place) => ({
    key,
    index,
    gap: start - (seen[place - 1]?.end ?? scrollMargin),
  }));
  const after = virtualizer.getTotalSize() - ((seen.at(-1)?.end ?? scrollMargin) - scrollMargin);
  return (
    <>
      <Gap ref={top} height={items[0]?.gap ?? 0} />
      {items.map(({ key, index, gap }, place) => (
        <Fragment key={key}>
          {place > 0 && gap > 0 && <Gap height={gap} />}
          <tbody ref={virtualizer.measureElement} data-index={index}>
            {renderRow(rows[index]!, index)}
          </tbody>
        </Fragment>
      ))}
      <Gap height={after} />
    </>
  );
}

/** Stands for rows that aren't drawn. */
function Gap({ height, ref }: { height: number; ref?: Ref<HTMLTableSectionElement> }) {
  return (
    <tbody ref={ref} aria-hidden>
      <tr style={{ height }} />
    </tbody>
  );
}

/** The rows in which a selection begins and ends stay, or scrolling would cut it off. */
function withSelected(top: HTMLElement | null, range: Range): number[] {
  const seen = defaultRangeExtractor(range);
  const selection = getSelection();
  const ends = [selection?.anchorNode, selection?.focusNode].flatMap(node => {
    const row = (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>('tbody[data-index]');
    const index = row && row.parentElement === top?.parentElement ? Number(row.dataset.index) : range.count;
    // A filter may have left fewer.
    return index < range.count ? [index] : [];
  });
  return ends.length === 0 ? seen : [...new Set([...seen, ...ends])].toSorted((one, other) => one - other);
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
