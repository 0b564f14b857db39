/*
 * Works out for each tab, in the given order, the path without its query and the translated title
 * of its route, next to the tab's own meta.
 */
import { useTranslation } from 'react-i18next';
import type { TabMeta } from '#page/config/settingsStorage.ts';
import { shownMeta, type Tab } from '../context/paneModel.ts';
import { resolveRouteTitleKey } from '../navigation.ts';

/** What a tab shows of itself. */
export interface TabFace {
  tab: Tab;
  meta: TabMeta | null;
  pathname: string;
  routeTitle: string;
  title: string;
}

export function useTabFaces(tabs: readonly Tab[]): TabFace[] {
  const { t } = useTranslation();
  return tabs.map(tab => {
    const meta = shownMeta(tab);
    const pathname = tab.path.split('?')[0]!;
    const routeTitle = t(resolveRouteTitleKey(pathname));
    // With `||`, an empty title in the meta also gives way to the route's.
    return { tab, meta, pathname, routeTitle, title: meta?.title || routeTitle };
  });
}
