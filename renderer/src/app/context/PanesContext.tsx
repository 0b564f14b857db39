/*
 * Holds the window's tabs and hands them, with the operations on them, to the components below.
 * Changes to the panes are functions from the present state to the next, mostly taken from the
 * pane model, so several in one event build on each other; after the render the result is saved.
 * Navigation takes another way: navigateFocused calls the navigator registered for a group and
 * leaves the panes alone, while recordActivePath writes a path into them. Zoom factors and the
 * drag in progress live beside the panes and aren't passed to savePanes.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { i18n } from '#page/config/i18n.ts';
import { readSettings, type TabMeta } from '#page/config/settingsStorage.ts';
import { nextZoom } from './contentZoom.ts';
import * as model from './paneModel.ts';
import { HOME, makeTab, type PaneGroup, type Panes } from './paneModel.ts';
import { savePanes } from './panesStorage.ts';
import { useWorkspace } from './WorkspaceContext.tsx';

/** A tab on its way through the strip. */
export interface TabDragState {
  tabId: string;
  fromGroupId: string;
  overGroupId: string | null;
  /** Where the tab would be dropped, in window pixels. */
  indicator: { x: number; top: number; height: number } | null;
}

export interface PanesContextValue {
  groups: PaneGroup[];
  focusedGroupId: string;
  focusGroup: (groupId: string) => void;
  setActiveTab: (groupId: string, tabId: string) => void;
  addTab: (groupId: string) => void;
  openTab: (groupId: string, path: string, options?: { atEnd?: boolean }) => void;
  closeTab: (groupId: string, tabId: string) => void;
  moveTab: (tabId: string, fromGroupId: string, toGroupId: string, beforeTabId: string | null) => void;
  setTabMeta: (groupId: string, tabId: string, meta: TabMeta, path: string) => void;
  /** The tab is the active one unless named: a page may still be shown while the next tab is on its way. */
  recordActivePath: (groupId: string, path: string, tabId?: string) => void;
  /**
   * A group has one navigator at a time: a later one replaces it, null removes it.
   */
  registerNavigator: (groupId: string, navigate: ((path: string) => void) | null) => void;
  /** Shows a path in the active tab of the focused group. */
  navigateFocused: (path: string) => void;
  /** The path, with its query string, that the focused group's active tab shows. */
  focusedActivePath: string;
  dragState: TabDragState | null;
  setDragState: (state: TabDragState | null) => void;
  /** A tab's own zoom factor, 1 when none is set. */
  getContentZoom: (tabId: string) => number;
  stepContentZoom: (tabId: string, direction: 1 | -1) => void;
  resetContentZoom: (tabId: string) => void;
  splitRatio: number;
  setSplitRatio: (ratio: number) => void;
}

const PanesContext = createContext<PanesContextValue | null>(null);

/** Owns the window's tabs. To be mounted once the active workspace is known. */
export function PanesProvider({ children }: { children: ReactNode }) {
  const { activeWorkspace } = useWorkspace();
  // Runs at the mount alone. A later change of the active workspace doesn't read the stored tabs
  // again, and the second argument keeps the value it had then.
  const [panes, change] = useState<Panes>(() => model.restorePanes(readSettings(), activeWorkspace !== undefined));
  const [dragState, setDragState] = useState<TabDragState | null>(null);
  const [zooms, setZooms] = useState<ReadonlyMap<string, number>>(new Map());
  const navigators = useRef(new Map<string, (path: string) => void>());
  // A copy for navigateFocused, which can so read the focus without being made anew at each change
  // of it. It is updated after the render: a navigateFocused in the same event as focusGroup still
  // reaches the group focused before.
  const focusedGroupId = useRef(panes.focusedGroupId);

  useEffect(() => {
    focusedGroupId.current = panes.focusedGroupId;
    savePanes(panes);
  }, [panes]);

  // The page in sight names its tab anew by itself.
  useEffect(() => {
    const forget = () => change(model.forgetTexts);
    i18n.on('languageChanged', forget);
    return () => i18n.off('languageChanged', forget);
  }, []);

  // The map holds just the factors other than 1. Resetting a tab at 1.5 copies the map and drops
  // its entry; resetting one without an entry finds 1 before and after and returns the same map,
  // so that React has nothing to draw. The copy is needed because the context value is rebuilt
  // when the map's identity changes.
  const setZoom = useCallback((tabId: string, next: (current: number) => number) => {
    setZooms(current => {
      const before = current.get(tabId) ?? 1;
      const factor = next(before);
      if (factor === before) return current;
      const changed = new Map(current);
      if (factor === 1) changed.delete(tabId);
      else changed.set(tabId, factor);
      return changed;
    });
  }, []);

  const operations = useMemo(
    () => ({
      focusGroup: (groupId: string) => change(now => model.focusGroup(now, groupId)),
      setActiveTab: (groupId: string, tabId: string) => change(now => model.setActiveTab(now, groupId, tabId)),
      addTab: (groupId: string) => {
        // Made outside the updater, which React may run twice: both runs must insert the same tab.
        const tab = makeTab(HOME);
        change(now => model.insertTab(now, groupId, tab));
      },
      openTab: (groupId: string, path: string, options?: { atEnd?: boolean }) => {
        const tab = makeTab(path);
        change(now => model.insertTab(now, groupId, tab, options?.atEnd));
      },
      closeTab: (groupId: string, tabId: string) => {
        // The native view and the zoom factor are kept under the tab's id outside the panes, so
        // removing the tab from its group would leave both behind.
        window.qan.browserView.destroy(tabId);
        setZoom(tabId, () => 1);
        // Handed over for the case that the last tab goes: a group isn't left without one.
        const home = makeTab(HOME);
        change(now => model.closeTab(now, groupId, tabId, home));
      },
      moveTab: (tabId: string, fromGroupId: string, toGroupId: string, beforeTabId: string | null) => {
        // Tabs are reordered within their group; a move to another group changes nothing.
        if (fromGroupId === toGroupId) change(now => model.moveTab(now, toGroupId, tabId, beforeTabId));
      },
      setTabMeta: (groupId: string, tabId: string, meta: TabMeta, path: string) =>
        change(now => model.setTabMeta(now, groupId, tabId, meta, path)),
      recordActivePath: (groupId: string, path: string, tabId?: string) =>
        change(now => {
          // Without a tab id the active tab is looked up in the queued state. After setActiveTab
          // to B in the same event, a path from the page of A would land in B, so such a page must
          // name its own tab. An unknown group leaves the panes as they are.
          const target = tabId ?? now.groups.find(group => group.id === groupId)?.activeId;
          return target ? model.setTabPath(now, groupId, target, path) : now;
        }),
      registerNavigator: (groupId: string, navigate: ((path: string) => void) | null) => {
        if (navigate) navigators.current.set(groupId, navigate);
        else navigators.current.delete(groupId);
      },
      navigateFocused: (path: string) => navigators.current.get(focusedGroupId.current)?.(path),
      setDragState,
      stepContentZoom: (tabId: string, direction: 1 | -1) => setZoom(tabId, now => nextZoom(now, direction)),
      resetContentZoom: (tabId: string) => setZoom(tabId, () => 1),
      setSplitRatio: (splitRatio: number) => change(now => ({ ...now, splitRatio })),
    }),
    [setZoom],
  );

  const value = useMemo<PanesContextValue>(() => {
    const focused = panes.groups.find(group => group.id === panes.focusedGroupId);
    return {
      ...panes,
      ...operations,
      focusedActivePath: focused?.tabs.find(tab => tab.id === focused.activeId)?.path ?? HOME,
      dragState,
      getContentZoom: tabId => zooms.get(tabId) ?? 1,
    };
  }, [panes, operations, dragState, zooms]);

  return <PanesContext value={value}>{children}</PanesContext>;
}

export function usePanes(): PanesContextValue {
  const value = useContext(PanesContext);
  if (!value) throw new Error('usePanes must be used within a PanesProvider');
  return value;
}
