import { useContext, useLayoutEffect } from 'react';
import { useLocation } from 'react-router';
import type { TabMeta } from '#page/config/settingsStorage.ts';
import { pathOf } from './paneHistory.ts';
import { ShownTabContext } from './TabsContext.tsx';

/** Names the calling page's tab. Null, while there is nothing to say yet, leaves the tab as it is. */
export function useTabMeta(meta: TabMeta | null): void {
  const tab = useContext(ShownTabContext);
  const path = pathOf(useLocation());
  const text = meta && JSON.stringify(meta);
  // Before the paint: the page's path and its name change together.
  useLayoutEffect(() => {
    if (tab && text) tab.setMeta(tab.activeId, JSON.parse(text) as TabMeta, path);
  }, [tab, text, path]);
}
