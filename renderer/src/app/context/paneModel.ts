import type { StoredPaneGroup, StoredSettings, TabMeta } from '#page/config/settingsStorage.ts';

/** One open tab: the page that it shows and what that page says of itself. */
export interface Tab {
  id: string;
  /** Pathname and query string. */
  path: string;
  meta: TabMeta | null;
  /** The path that `meta` belongs to: after a navigation the old meta stays, but isn't shown. */
  metaPath: string;
}

export interface PaneGroup {
  id: string;
  /** Never empty. */
  tabs: Tab[];
  activeId: string;
}

export interface Panes {
  /** One group; a list, because that is how it is stored. */
  groups: PaneGroup[];
  focusedGroupId: string;
  splitRatio: number;
}

export const HOME = '/';

let lastId = 0;
export function newId(prefix: string): string {
  lastId += 1;
  return `${prefix}-${Date.now()}-${lastId}`;
}

export function makeTab(path: string, meta: TabMeta | null = null): Tab {
  return { id: newId('tab'), path, meta, metaPath: path };
}

/** What the page of the tab's present path has published. */
export function shownMeta(tab: Tab): TabMeta | null {
  return tab.metaPath === tab.path ? tab.meta : null;
}

const clamp = (value: number, max: number) => Math.min(Math.max(0, Math.trunc(value)), max);
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** The stored form may come from an older version or a hand: nothing in it is taken on trust. */
function restoreGroup(stored: Partial<StoredPaneGroup> | null | undefined): PaneGroup {
  const list: unknown = stored?.tabs;
  const paths = (Array.isArray(list) ? list : []).filter(path => typeof path === 'string' && path !== '') as string[];
  if (paths.length === 0) paths.push(HOME);
  const metas = Array.isArray(stored?.tabMetas) ? stored.tabMetas : [];
  const tabs = paths.map((path, index) => makeTab(path, Array.isArray(metas[index]?.fields) ? metas[index] : null));
  const active = isNumber(stored?.activeTabIndex) ? clamp(stored.activeTabIndex, tabs.length - 1) : 0;
  return { id: newId('group'), tabs, activeId: tabs[active]!.id };
}

/** The stored tabs; one launcher tab when no workspace has been entered. */
export function restorePanes(settings: StoredSettings, entered: boolean): Panes {
  const source: StoredSettings = entered ? settings : { tabs: ['/workspaces'] };
  const stored =
    Array.isArray(source.paneGroups) && source.paneGroups.length ? source.paneGroups.slice(0, 2) : [source];
  const groups = stored.map(restoreGroup);
  const focused = isNumber(source.focusedGroupIndex) ? clamp(source.focusedGroupIndex, groups.length - 1) : 0;
  // Older versions could split the window in two.
  const group = { ...groups[0]!, tabs: groups.flatMap(each => each.tabs), activeId: groups[focused]!.activeId };
  const { splitRatio } = source;
  return {
    groups: [group],
    focusedGroupId: group.id,
    splitRatio: isNumber(splitRatio) && splitRatio > 0.15 && splitRatio < 0.85 ? splitRatio : 0.5,
  };
}

/** A site's icon may be larger than everything else that is stored, and it comes again with the site. */
const LARGEST_ICON = 16 * 1024;

function storedMeta(tab: Tab): TabMeta | null {
  const meta = shownMeta(tab);
  if (meta?.icon?.type !== 'favicon' || meta.icon.url.length <= LARGEST_ICON) return meta;
  const { icon: _icon, ...rest } = meta;
  return rest;
}

export function storedForm({ groups, focusedGroupId, splitRatio }: Panes): StoredSettings {
  return {
    paneGroups: groups.map(({ tabs, activeId }) => ({
      tabs: tabs.map(tab => tab.path),
      tabMetas: tabs.map(storedMeta),
      activeTabIndex: Math.max(
        0,
        tabs.findIndex(tab => tab.id === activeId),
      ),
    })),
    focusedGroupIndex: Math.max(
      0,
      groups.findIndex(group => group.id === focusedGroupId),
    ),
    splitRatio,
  };
}

// Every operation takes the latest state and returns it unchanged where nothing changes, so that nothing is redrawn.

function changeGroup(panes: Panes, groupId: string, change: (group: PaneGroup) => PaneGroup): Panes {
  const index = panes.groups.findIndex(group => group.id === groupId);
  const group = panes.groups[index];
  if (!group) return panes;
  const changed = change(group);
  return changed === group ? panes : { ...panes, groups: panes.groups.with(index, changed) };
}

function changeTab(panes: Panes, groupId: string, tabId: string, change: (tab: Tab) => Tab): Panes {
  return changeGroup(panes, groupId, group => {
    const index = group.tabs.findIndex(tab => tab.id === tabId);
    const tab = group.tabs[index];
    if (!tab) return group;
    const changed = change(tab);
    return changed === tab ? group : { ...group, tabs: group.tabs.with(index, changed) };
  });
}

export function focusGroup(panes: Panes, groupId: string): Panes {
  const known = panes.groups.some(group => group.id === groupId);
  return !known || panes.focusedGroupId === groupId ? panes : { ...panes, focusedGroupId: groupId };
}

export function setActiveTab(panes: Panes, groupId: string, tabId: string): Panes {
  const changed = changeGroup(panes, groupId, group =>
    group.activeId === tabId || !group.tabs.some(tab => tab.id === tabId) ? group : { ...group, activeId: tabId },
  );
  return focusGroup(changed, groupId);
}

/** After the active tab, or at the end. */
export function insertTab(panes: Panes, groupId: string, tab: Tab, atEnd = false): Panes {
  const changed = changeGroup(panes, groupId, group => {
    const active = group.tabs.findIndex(each => each.id === group.activeId);
    const index = atEnd ? group.tabs.length : active + 1;
    return { ...group, tabs: group.tabs.toSpliced(index, 0, tab), activeId: tab.id };
  });
  return focusGroup(changed, groupId);
}

/** `home` takes the place of the group's only tab. */
export function closeTab(panes: Panes, groupId: string, tabId: string, home: Tab): Panes {
  return changeGroup(panes, groupId, group => {
    const index = group.tabs.findIndex(tab => tab.id === tabId);
    if (index < 0) return group;
    if (group.tabs.length === 1) return { ...group, tabs: [home], activeId: home.id };
    const tabs = group.tabs.toSpliced(index, 1);
    const neighbour = tabs[Math.min(index, tabs.length - 1)]!;
    return { ...group, tabs, activeId: group.activeId === tabId ? neighbour.id : group.activeId };
  });
}

/** Before the named tab, or to the end when there is none. */
export function moveTab(panes: Panes, groupId: string, tabId: string, beforeTabId: string | null): Panes {
  return changeGroup(panes, groupId, group => {
    const tab = group.tabs.find(each => each.id === tabId);
    if (!tab || beforeTabId === tabId) return group;
    const rest = group.tabs.filter(each => each !== tab);
    const index = rest.findIndex(each => each.id === beforeTabId);
    return { ...group, tabs: rest.toSpliced(index < 0 ? rest.length : index, 0, tab) };
  });
}

export function setTabPath(panes: Panes, groupId: string, tabId: string, path: string): Panes {
  return changeTab(panes, groupId, tabId, tab => (tab.path === path ? tab : { ...tab, path }));
}

export function setTabMeta(panes: Panes, groupId: string, tabId: string, meta: TabMeta, path: string): Panes {
  return changeTab(panes, groupId, tabId, tab => {
    const same = tab.metaPath === path && tab.meta !== null && JSON.stringify(tab.meta) === JSON.stringify(meta);
    return same ? tab : { ...tab, meta, metaPath: path };
  });
}

/** The name of a thing outlives a change of language; what a page said in words is gone until it says it again. */
function nameOf({ title, icon, kind }: TabMeta): TabMeta | null {
  if (!icon || icon.type === 'all-accounts') return null;
  // A site's kind is its host.
  return { title, icon, kind: icon.type === 'favicon' ? kind : '', fields: [] };
}

export function forgetTexts(panes: Panes): Panes {
  const groups = panes.groups.map(group => ({
    ...group,
    tabs: group.tabs.map(tab => (tab.meta && tab.id !== group.activeId ? { ...tab, meta: nameOf(tab.meta) } : tab)),
  }));
  return { ...panes, groups };
}
