/*
 * Runs the pane operations on small windows of one-letter paths and compares the outcome as a
 * short string, in which the active tab's path is in capitals. The panes come from `restorePanes`,
 * so each case also passes through the restoring of stored settings. Ids differ from run to run,
 * which is why tabs are looked up by path before an operation is called. Later cases look at the
 * stored form instead, to see which metas survive a navigation, a change of language or a large
 * icon.
 */
import { expect, test } from 'vitest';
import type { StoredSettings, TabMeta } from '#page/config/settingsStorage.ts';
import { nextZoom } from './contentZoom.ts';
import {
  closeTab,
  forgetTexts,
  insertTab,
  makeTab,
  moveTab,
  type Panes,
  restorePanes,
  setTabMeta,
  setTabPath,
  storedForm,
} from './paneModel.ts';

/** Tabs on /a, /b, /c …; the named one is active. */
function panesWith(letters: string, active: string): Panes {
  const tabs = letters.split('').map(letter => `/${letter}`);
  return restorePanes({ tabs, activeTabIndex: letters.indexOf(active) }, true);
}
/**
 * Paths are joined without a separator, as each brings its own slash: tabs a and b with b active
 * read "/a/B". The home path has no letters, so "/" reads the same whether active or not.
 */
function read(panes: Panes): string {
  const group = panes.groups[0]!;
  return group.tabs.map(tab => (tab.id === group.activeId ? tab.path.toUpperCase() : tab.path)).join('');
}
/**
 * "gone" is the id of no tab, since made ids begin with "tab-". A path that isn't open thus tests
 * what an operation does with an unknown id.
 */
const idOf = (panes: Panes, path: string) => panes.groups[0]!.tabs.find(tab => tab.path === path)?.id ?? 'gone';
const group = (panes: Panes) => panes.groups[0]!.id;

// The active tab's right neighbour takes over, or the left one when the last tab closes: without
// b, index 1 of a, c is c. Closing a hidden tab leaves the active one alone, an unknown id changes
// nothing, and the only tab gives way to the home tab passed in.
test.each([
  { tabs: 'abc', active: 'b', close: '/b', left: '/a/C' },
  { tabs: 'abc', active: 'c', close: '/c', left: '/a/B' },
  { tabs: 'abc', active: 'b', close: '/a', left: '/B/c' },
  { tabs: 'a', active: 'a', close: '/a', left: '/' },
  { tabs: 'ab', active: 'a', close: '/x', left: '/A/b' },
])('closing $close of $tabs at $active leaves $left', ({ tabs, active, close, left }) => {
  const panes = panesWith(tabs, active);
  expect(read(closeTab(panes, group(panes), idOf(panes, close), makeTab('/')))).toBe(left);
});

// No target and an unknown target both mean the end, while a tab moved before itself stays where
// it is. The active tab remains b throughout, because moving doesn't activate.
test.each([
  { move: '/c', before: '/a', order: '/c/a/B' },
  { move: '/a', before: null, order: '/B/c/a' },
  { move: '/a', before: '/a', order: '/a/B/c' },
  { move: '/a', before: '/gone', order: '/B/c/a' },
])('moving $move before $before gives $order', ({ move, before, order }) => {
  const panes = panesWith('abc', 'b');
  // A null `before` must reach `moveTab` as null, so it is not looked up.
  expect(read(moveTab(panes, group(panes), idOf(panes, move), before && idOf(panes, before)))).toBe(order);
});

// Both calls start from the same panes, as operations return new ones and leave their input as it
// was. The inserted tab becomes active in either place.
test('a new tab stands after the active one, or at the end', () => {
  const panes = panesWith('abc', 'a');
  expect(read(insertTab(panes, group(panes), makeTab('/x')))).toBe('/a/X/b/c');
  expect(read(insertTab(panes, group(panes), makeTab('/x'), true))).toBe('/a/b/c/X');
});

/**
 * The groups are joined into one, and the active tab of the focused group stays active: group 1,
 * tab 1 is c.
 */
const two: StoredSettings = {
  paneGroups: [
    { tabs: ['/a'], tabMetas: [], activeTabIndex: 0 },
    { tabs: ['/b', '/c'], tabMetas: [], activeTabIndex: 1 },
  ],
  focusedGroupIndex: 1,
};
// An index out of range is clamped, so 7 becomes 1 with two tabs and -2 becomes 0. A group without
// a usable path gets one home tab, so the two broken groups, null and 3, give "//" once joined.
// Without a workspace the stored tabs are ignored altogether.
test.each<{ case: string; stored: StoredSettings; entered?: boolean; is: string }>([
  { case: 'an index beyond the last', stored: { tabs: ['/a', '/b'], activeTabIndex: 7 }, is: '/a/B' },
  { case: 'an index before the first', stored: { tabs: ['/a', '/b'], activeTabIndex: -2 }, is: '/A/b' },
  { case: 'empty paths', stored: { tabs: ['', ''] }, is: '/' },
  { case: 'nothing', stored: {}, is: '/' },
  { case: 'something else', stored: { paneGroups: [null, 3] as never }, is: '//' },
  { case: 'a split window', stored: two, is: '/a/b/C' },
  { case: 'no workspace entered', stored: two, entered: false, is: '/WORKSPACES' },
])('restores $case', ({ stored, entered = true, is }) => expect(read(restorePanes(stored, entered))).toBe(is));

// Metas are paired with paths by position, so dropping the first must leave the second on /b.
test('a stored meta without its fields is left out', () => {
  const meta = { title: 'A', kind: 'Letter', fields: [] };
  const panes = restorePanes({ tabs: ['/a', '/b'], tabMetas: [{ title: 'A' } as never, meta] }, true);
  expect(panes.groups[0]!.tabs.map(tab => tab.meta)).toEqual([null, meta]);
});

test('keeps a page’s meta only for the path that it was published for', () => {
  let panes = panesWith('a', 'a');
  const meta = { title: 'A', kind: 'Letter', fields: [] };
  const [groupId, tabId] = [group(panes), idOf(panes, '/a')];
  panes = setTabMeta(panes, groupId, tabId, meta, '/a');
  // `toBe` asks for the very same object: a meta with equal content must not count as a change, or
  // it would cause a redraw.
  expect(setTabMeta(panes, groupId, tabId, { ...meta }, '/a')).toBe(panes);
  expect(storedForm(panes).paneGroups![0]!.tabMetas).toEqual([meta]);
  // The tab still holds the old meta after the navigation, but its `metaPath` is /a and its path
  // /b, so null is stored.
  expect(storedForm(setTabPath(panes, groupId, tabId, '/b')).paneGroups![0]!.tabMetas).toEqual([null]);
});

// The active tab keeps everything. A hidden tab with an icon keeps title and icon but loses its
// subtitle, kind and fields; one without an icon, like /c, loses its whole meta.
test('after a change of language a hidden tab keeps the name of its thing, and no words', () => {
  let panes = panesWith('abc', 'a');
  const icon = { type: 'provider', provider: 'AWS' } as const;
  const publish = (path: string, meta: TabMeta) => {
    panes = setTabMeta(panes, group(panes), idOf(panes, path), meta, path);
  };
  publish('/a', { title: 'Home', kind: 'Home', fields: [] });
  publish('/b', {
    title: 'Shop EU',
    subtitle: 'Monthly bill',
    kind: 'Bill',
    fields: [{ label: 'View', value: 'x' }],
    icon,
  });
  publish('/c', { title: 'Budgets', kind: 'Budgets', fields: [] });
  expect(storedForm(forgetTexts(panes)).paneGroups![0]!.tabMetas).toEqual([
    { title: 'Home', kind: 'Home', fields: [] },
    { title: 'Shop EU', kind: '', fields: [], icon },
    null,
  ]);
});

test('zoom goes step by step and stops at both ends', () => {
  // Starts at 1 and feeds each result back in, so `count` steps give `count` + 1 levels.
  const steps = (count: number, direction: 1 | -1) =>
    Array.from({ length: count }).reduce<number[]>(seen => [...seen, nextZoom(seen.at(-1)!, direction)], [1]);
  // Six steps up reach 2.5 and the seventh stays there; downwards five reach 0.5 and the sixth
  // stays.
  expect(steps(7, 1)).toEqual([1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 2.5]);
  expect(steps(6, -1)).toEqual([1, 0.9, 0.8, 0.75, 0.67, 0.5, 0.5]);
});

// The sizes lie on either side of the limit of 16 * 1024 = 16,384 characters. Beyond it only the
// icon is dropped, and the title is still stored.
test.each([
  { size: 1000, stored: true },
  { size: 500_000, stored: false },
])('a site’s icon of $size characters is stored with its tab: $stored', ({ size, stored }) => {
  const panes = panesWith('a', 'a');
  const icon = { type: 'favicon', url: 'x'.repeat(size) } as const;
  const meta = { title: 'Site', kind: '', fields: [], icon };
  const kept = storedForm(setTabMeta(panes, group(panes), idOf(panes, '/a'), meta, '/a')).paneGroups![0]!.tabMetas[0];
  expect([kept?.title, kept?.icon !== undefined]).toEqual(['Site', stored]);
});
