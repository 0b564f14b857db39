import { zoomOf } from '../pageZoom.ts';
import { scrollingParent } from './scrollingParent.ts';

/**
 * Keeps a table's headings in sight while the page scrolls past it; a ref for the frame around the table. A table that
 * is wider than its frame scrolls in it, and what lies in a scrolling frame can't stick to the page: there the headings
 * are moved along. `--last-column` tells how wide the last one is, so that another can stay in sight beside it, and
 * `--given-way` by how much the column that gives way is narrower than it would be.
 */
export function keepHeadings(frame: HTMLElement | null) {
  const table = frame?.querySelector('table');
  const head = table?.tHead;
  if (!frame || !table || !head) return undefined;
  const scroller = scrollingParent(frame);
  const follow = () => {
    const passed = (scroller.getBoundingClientRect().top - table.getBoundingClientRect().top) / zoomOf(table);
    const last = table.offsetHeight - 2 * head.offsetHeight;
    head.style.translate = passed > 0 && last > 0 ? `0 ${Math.min(passed, last)}px` : '';
  };
  const measure = () => {
    // Every cell inherits these two, so all are styled anew where one is set: most tables fit and need neither.
    const way = wayToGive(frame, head);
    frame.style.setProperty('--given-way', way === 0 ? '' : `${way}px`);
    const wide = table.offsetWidth > frame.clientWidth + 1;
    frame.toggleAttribute('data-wide', wide);
    const lastColumn = head.rows[0]?.lastElementChild as HTMLElement | null | undefined;
    frame.style.setProperty('--last-column', wide && lastColumn ? `${lastColumn.offsetWidth}px` : '');
    head.style.top = `-${getComputedStyle(scroller).paddingTop}`;
    scroller.removeEventListener('scroll', follow);
    if (wide) scroller.addEventListener('scroll', follow, { passive: true });
    else head.style.translate = '';
  };
  // Its first word comes before the first paint.
  const watcher = new ResizeObserver(measure);
  watcher.observe(frame);
  watcher.observe(table);
  return () => {
    watcher.disconnect();
    scroller.removeEventListener('scroll', follow);
  };
}

/** The least width of the column that gives way. */
const NAME_WIDTH = 160;
/** A name can still be read where it lacks this. */
const MOST_GIVEN = 40;

/**
 * Columns that stay in sight lie over the others of a table that is too wide, and an amount that they cover in part would be
 * read as a smaller one. So the name before it makes room for all of the amount, or takes what is left of it.
 */
function wayToGive(frame: HTMLElement, head: HTMLTableSectionElement): number {
  const cells = [...(head.rows[0]?.cells ?? [])].map(cell => {
    const { position, textAlign } = getComputedStyle(cell);
    const isFree = 'free' in cell.dataset;
    return { isFree, isPinned: position === 'sticky', isAmount: textAlign === 'right', width: cell.offsetWidth };
  });
  const free = cells.filter(({ isFree }) => isFree);
  if (free.length !== 1) return 0;
  free[0]!.width = NAME_WIDTH;
  let room = frame.clientWidth;
  for (const { isPinned, width } of cells) if (isPinned) room -= width;
  for (const { isPinned, isAmount, width } of cells) {
    if (isPinned) continue;
    room -= width;
    if (room < 0) return !isAmount ? 0 : -room <= MOST_GIVEN ? -room : -room - width;
  }
  return 0;
}
