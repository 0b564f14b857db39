/*
 * Returns mouse handlers for a container, which give the cut-off element under the pointer a
 * `title` and take it away again. The ref holds the one element they have titled, so that titles
 * set elsewhere stay.
 */
import { type MouseEvent, useRef } from 'react';

/** Shows the whole of a text that its column cuts off while the pointer rests on it. */
export function useCutTextTitle() {
  const titled = useRef<HTMLElement | null>(null);
  const forget = () => {
    titled.current?.removeAttribute('title');
    titled.current = null;
  };
  return {
    onMouseOver: (event: MouseEvent<HTMLElement>) => {
      forget();
      let element: Element | null = event.target as Element;
      for (; element && element !== event.currentTarget; element = element.parentElement) {
        if (!(element instanceof HTMLElement)) continue;
        if (element.title) return;
        if (element.scrollWidth > element.clientWidth && getComputedStyle(element).textOverflow === 'ellipsis') {
          element.title = element.textContent;
          titled.current = element;
          return;
        }
        // The search ends at the cell; nothing around it is measured.
        if (element.tagName === 'TD') return;
      }
    },
    onMouseLeave: forget,
  };
}
