import {
  createContext,
  type ReactNode,
  startTransition,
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

/** What a page needs to publish its meta, and nothing that changes with the other tabs. */
export const ShownTabContext = createContext<Pick<TabsContextValue, 'activeId' | 'setMeta'> | null>(null);

export function useTabs(): TabsContextValue {
  const value = useContext(TabsContext);
  if (!value) throw new Error('useTabs must be used within a PaneTabsProvider');
  return value;
}

/** A pane's router and the operations on its tabs. */
export function PaneTabsProvider({ groupId, children }: { groupId: string; children: ReactNode }) {
  const group = usePanes().groups.find(each => each.id === groupId);
  return group ? <PaneRouter group={group}>{children}</PaneRouter> : null;
}

/** What the pane shows. It follows the active tab, but a slow page may take a moment longer than the tab strip. */
interface View {
  tabId: string;
  location: Location;
  action: NavigationType;
}

function PaneRouter({ group, children }: { group: PaneGroup; children: ReactNode }) {
  const { tabs } = group;
  const view = usePaneView(group);
  const { activate, add, open, close, setMeta } = useTabOperations(group.id);
  const shown = useMemo(() => ({ activeId: view.tabId, setMeta }), [view.tabId, setMeta]);
  const value = useMemo(
    () => ({ tabs, activeId: view.tabId, activate, add, open, close, setMeta }),
    [tabs, view.tabId, activate, add, open, close, setMeta],
  );
  return (
    <Router location={view.location} navigationType={view.action} navigator={view.navigator} useTransitions={false}>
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
 * Keeps a pane's router and its tabs in step without either writing the other's state back: a navigation is recorded
 * when it happens, for the tab whose page asked for it, and only a change of the active tab moves the router.
 */
function usePaneView(group: PaneGroup) {
  const { recordActivePath, registerNavigator } = usePanes();
  const groupId = group.id;
  const activeId = group.activeId;
  const activePath = group.tabs.find(tab => tab.id === activeId)?.path ?? HOME;

  const [history] = useState(() => new PaneHistory());
  const [view, setView] = useState<View>(() => ({
    tabId: activeId,
    location: history.push(activePath),
    action: NavigationType.Pop,
  }));
  const latest = useRef({ activeId, activePath, asked: activeId });
  useEffect(() => {
    latest.current.activeId = activeId;
    latest.current.activePath = activePath;
  }, [activeId, activePath]);

  useEffect(() => {
    if (latest.current.asked === activeId) return;
    latest.current.asked = activeId;
    const location = history.visit(latest.current.activePath);
    // The strip marks the tab at once; drawing its page must not hold that up.
    startTransition(() => setView({ tabId: activeId, location, action: NavigationType.Push }));
  }, [activeId, history]);

  useEffect(() => {
    registerNavigator(groupId, path => {
      const tabId = latest.current.activeId;
      const location = history.push(path);
      latest.current.asked = tabId;
      recordActivePath(groupId, pathOf(location), tabId);
      setView({ tabId, location, action: NavigationType.Push });
    });
    return () => registerNavigator(groupId, null);
  }, [groupId, history, recordActivePath, registerNavigator]);

  const tabId = view.tabId;
  const navigator = useMemo<Navigator>(() => {
    const show = (location: Location | undefined, action: NavigationType) => {
      if (!location) return;
      recordActivePath(groupId, pathOf(location), tabId);
      // A page that navigates after its tab was left must not come back to the front.
      setView(now => (now.tabId === tabId ? { tabId, location, action } : now));
    };
    return {
      createHref: to => (typeof to === 'string' ? to : createPath(to)),
      push: (to, state) => show(history.push(to, state), NavigationType.Push),
      replace: (to, state) => show(history.replace(to, state), NavigationType.Replace),
      go: delta => show(history.go(delta), NavigationType.Pop),
    };
  }, [groupId, history, recordActivePath, tabId]);

  return { ...view, navigator };
}
