import { createContext, useContext } from 'react';

/** True while something lies over the page: native views are drawn above everything and must hide. */
export const BrowserViewSuppressionContext = createContext(false);

export function useBrowserViewSuppressed(): boolean {
  return useContext(BrowserViewSuppressionContext);
}
