import { type CSSProperties, createContext, use } from 'react';

/** The zoom factor of the tab around: what its page opens lies outside the page, and takes it from here. */
export const PageZoomContext = createContext(1);

/**
 * How many pixels of the window one of the element's own takes. The pointer's place and `getBoundingClientRect` are
 * told in the window's; styles, offsets and scroll positions in the element's.
 */
export function zoomOf(element: Element): number {
  // The document of the unit tests can't zoom.
  return (element as Partial<Element>).currentCSSZoom ?? 1;
}

/** For a panel that floats over the page. `room`: the height that there is for it. */
export function usePageZoom(room: string, style?: CSSProperties): CSSProperties | undefined {
  const zoom = use(PageZoomContext);
  if (zoom === 1) return style;
  // Lengths inside are zoomed too, also those that were measured outside.
  const limits = { maxHeight: `calc(${room} / ${zoom})`, maxWidth: `calc((100vw - 16px) / ${zoom})` };
  return { zoom, '--page-zoom': zoom, ...limits, ...style } as CSSProperties;
}
