import { zoomOf } from '../pageZoom.ts';
import { scrollingParent } from './scrollingParent.ts';

/**
 * Keeps a table's headings in sight while the page scrolls past it; a ref for the frame around the table. A table that
 * is wider than its frame scrolls in it, and what lies in a scrolling frame can't stick to the page: there the headings
 * are moved along. `--last-column` tells how wide the last one is, so that another can stay in sight beside it.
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
    const wide = table.offsetWidth > frame.clientWidth + 1;
    frame.toggleAttribute('data-wide', wide);
    const lastColumn = head.rows[0]?.lastElementChild as HTMLElement | null | undefined;
    if (lastColumn) frame.style.setProperty('--last-column', `${lastColumn.offsetWidth}px`);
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
