import { zoomOf } from './pageZoom.ts';

/**
 * Scrolls `frame` as little as it takes to show the element in it. The browser's own `scrollIntoView` would also scroll
 * what holds the frame, and the Tab key would go on from the element.
 */
export function bringIntoSight(element: Element | null | undefined, frame: Element | null | undefined): void {
  if (!element || !frame) return;
  const box = element.getBoundingClientRect();
  const { top, bottom } = frame.getBoundingClientRect();
  if (box.top < top) frame.scrollTop += (box.top - top) / zoomOf(frame);
  else if (box.bottom > bottom) frame.scrollTop += (box.bottom - bottom) / zoomOf(frame);
}
