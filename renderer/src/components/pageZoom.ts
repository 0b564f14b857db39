import { type CSSProperties, createContext, use } from 'react';

/** The zoom factor of the tab around: what its page opens lies outside the page, and takes it from here. */
export const PageZoomContext = createContext(1);

/** For a panel that floats over the page. `room`: the height that there is for it. */
export function usePageZoom(room: string, style?: CSSProperties): CSSProperties | undefined {
  const zoom = use(PageZoomContext);
  if (zoom === 1) return style;
  // Lengths inside are zoomed too, also those that were measured outside.
  const limits = { maxHeight: `calc(${room} / ${zoom})`, maxWidth: `calc((100vw - 16px) / ${zoom})` };
  return { zoom, '--page-zoom': zoom, ...limits, ...style } as CSSProperties;
}
