import { flushSync } from 'react-dom';

/**
 * Has `measure` run when the page is laid out and not yet painted: now, and whenever one of the elements changes its
 * size. Measuring right after a drawing would have the browser lay out the page once more.
 */
export function watchSizes(elements: Iterable<Element>, measure: () => void): () => void {
  const watcher = new ResizeObserver(() => flushSync(measure));
  for (const element of elements) watcher.observe(element);
  return () => watcher.disconnect();
}
