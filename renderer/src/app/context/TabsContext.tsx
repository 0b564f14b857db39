import {
  Activity,
  createContext,
  type ReactNode,
  startTransition,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPath, type Location, type Navigator, NavigationType, Router } from 'react-router';
import type { TabMeta } from '#page/config/settingsStorage.ts';
import { PaneHistory, pathOf } from './paneHistory.ts';
import { HOME, type PaneGroup, type Tab } from './paneModel.ts';
import { usePanes } from './PanesContext.tsx';

export type { TabMeta } from '#page/config/settingsStorage.ts';

export interface TabsContextValue {
  tabs: Tab[];
  /** The tab that shows the calling page. */
  activeId: string;
  activate: (tabId: string) => void;
  add: () => void;
  /** Opens a view in a new tab. */
  open: (path: string, options?: { atEnd?: boolean }) => void;
  close: (tabId: string) => void;
  setMeta: (tabId: string, meta: TabMeta, path: string) => void;
}

export const TabsContext = createContext<TabsContextValue | null>(null);

interface ShownTab extends Pick<TabsContextValue, 'activeId' | 'setMeta'> {
  /** What its pages keep while another one is open there. It ends with the tab, and so with its user. */
  kept: Map<string, unknown>;
}

/** What a page needs of its own tab, and nothing that changes with the others. */
export const ShownTabContext = createContext<ShownTab | null>(null);

export function useTabs(): TabsContextValue {
  const value = useContext(TabsContext);
  if (!value) throw new Error('useTabs must be used within a PaneTabsProvider');
  return value;
}

/**
 * The tabs of a pane, each with a page of its own. A page that has been looked at stays built for as long as its tab
 * lives: left aside it stops its effects, but what the user typed, opened, chose and scrolled is there on the return.
 */
export function PaneTabsProvider({ groupId, children }: { groupId: string; children: ReactNode }) {
  const group = usePanes().groups.find(each => each.id === groupId);
  return group ? <PaneViews group={group}>{children}</PaneViews> : null;
}

function PaneViews({ group, children }: { group: PaneGroup; children: ReactNode }) {
  const { shownId, views, history, show } = usePaneViews(group);
  const operations = useTabOperations(group.id);
  const open = [...views].filter(([tabId]) => tabId === shownId || group.tabs.some(({ id }) => id === tabId));
  return open.map(([tabId, view]) => (
    <Activity key={tabId} mode={tabId === shownId ? 'visible' : 'hidden'}>
      <TabRouter tabId={tabId} view={view} tabs={group.tabs} operations={operations} history={history} show={show}>
        {children}
      </TabRouter>
    </Activity>
  ));
}

/** What a tab shows. It follows the tab's path, but a slow page may take a moment longer than the tab strip. */
interface View {
  location: Location;
  action: NavigationType;
}

type Operations = ReturnType<typeof useTabOperations>;

interface TabRouterProps {
  tabId: string;
  view: View;
  tabs: Tab[];
  operations: Operations;
  history: PaneHistory;
  show: (tabId: string, view: View) => void;
  children: ReactNode;
}

function TabRouter({ tabId, view, tabs, operations, history, show, children }: TabRouterProps) {
  const { setMeta } = operations;
  const [kept] = useState(() => new Map<string, unknown>());
  const shown = useMemo(() => ({ activeId: tabId, setMeta, kept }), [tabId, setMeta, kept]);
  const value = useMemo(() => ({ tabs, activeId: tabId, ...operations }), [tabs, tabId, operations]);
  const navigator = useMemo<Navigator>(() => {
    const go = (location: Location | undefined, action: NavigationType) => {
      if (location) show(tabId, { location, action });
    };
    return {
      createHref: to => (typeof to === 'string' ? to : createPath(to)),
      push: (to, state) => go(history.push(to, state), NavigationType.Push),
      replace: (to, state) => go(history.replace(to, state), NavigationType.Replace),
      go: delta => go(history.go(delta), NavigationType.Pop),
    };
  }, [tabId, history, show]);
  return (
    <Router location={view.location} navigationType={view.action} navigator={navigator} useTransitions={false}>
      <TabsContext value={value}>
        <ShownTabContext value={shown}>{children}</ShownTabContext>
      </TabsContext>
    </Router>
  );
}

function useTabOperations(groupId: string) {
  const { setActiveTab, addTab, openTab, closeTab, setTabMeta } = usePanes();
  return useMemo(
    () => ({
      activate: (tabId: string) => setActiveTab(groupId, tabId),
      add: () => addTab(groupId),
      open: (path: string, options?: { atEnd?: boolean }) => openTab(groupId, path, options),
      close: (tabId: string) => closeTab(groupId, tabId),
      setMeta: (tabId: string, meta: TabMeta, path: string) => setTabMeta(groupId, tabId, meta, path),
    }),
    [groupId, setActiveTab, addTab, openTab, closeTab, setTabMeta],
  );
}

/**
 * Keeps a pane's pages and its tabs in step. Neither copies the other's state back: a navigation is recorded once, when
 * it happens, for the tab whose page asked for it, and only a change of the active tab shows another page.
 */
function usePaneViews(group: PaneGroup) {
  const { recordActivePath, registerNavigator } = usePanes();
  const { id: groupId, activeId, tabs } = group;

  const [history] = useState(() => new PaneHistory());
  const [pane, setPane] = useState(() => ({
    shownId: activeId,
    views: new Map<string, View>([
      [activeId, { location: history.push(pathOfTab(tabs, activeId)), action: NavigationType.Pop }],
    ]),
  }));
  const latest = useRef({ activeId, tabs, asked: activeId });
  useEffect(() => {
    latest.current.activeId = activeId;
    latest.current.tabs = tabs;
  }, [activeId, tabs]);

  useEffect(() => {
    if (latest.current.asked === activeId) return;
    latest.current.asked = activeId;
    // Recorded even if the tab's page still exists: otherwise going back would skip it and show another tab's.
    const location = history.visit(pathOfTab(latest.current.tabs, activeId));
    // The strip marks the tab at once; drawing its page must not hold that up.
    startTransition(() =>
      setPane(({ views }) => {
        const living = [...views].filter(([tabId]) => latest.current.tabs.some(({ id }) => id === tabId));
        const view = views.get(activeId) ?? { location, action: NavigationType.Push };
        return { shownId: activeId, views: new Map(living).set(activeId, view) };
      }),
    );
  }, [activeId, history]);

  const show = useCallback(
    (tabId: string, view: View) => {
      recordActivePath(groupId, pathOf(view.location), tabId);
      const change = () => setPane(now => ({ ...now, views: new Map(now.views).set(tabId, view) }));
      // What is changed within a page shows at once. The next page may have to be loaded: until then this one stays.
      if (view.action === NavigationType.Replace) change();
      else startTransition(change);
    },
    [groupId, recordActivePath],
  );

  useEffect(() => {
    registerNavigator(groupId, path => {
      const tabId = latest.current.activeId;
      latest.current.asked = tabId;
      show(tabId, { location: history.push(path), action: NavigationType.Push });
      startTransition(() => setPane(now => ({ ...now, shownId: tabId })));
    });
    return () => registerNavigator(groupId, null);
  }, [groupId, history, registerNavigator, show]);

  return { ...pane, history, show };
}

const pathOfTab = (tabs: readonly Tab[], tabId: string) => tabs.find(({ id }) => id === tabId)?.path ?? HOME;
