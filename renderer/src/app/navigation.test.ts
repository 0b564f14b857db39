/*
 * Checks which title and which foldable group a path gets, and which sidebar item it marks.
 */
import { expect, test } from 'vitest';
import { activeGroupKey, itemActive, resolveRouteTitleKey } from './navigation.ts';

// Title and group follow different rules: /accounts/new/AWS is too deep for a title but still lies
// in its group. /billsx shows that a prefix counts only up to a slash, and /agent-settings that a
// group of one item is never reported.
test.each([
  { path: '/', title: 'nav:home', group: null },
  { path: '/bills/account/7', title: 'nav:bills', group: 'nav:sectionCost' },
  { path: '/billsx', title: 'nav:fallbackTitle', group: null },
  { path: '/vtags', title: 'nav:vtags', group: 'nav:sectionCost' },
  { path: '/accounts/new', title: 'nav:accountDetail', group: 'nav:sectionData' },
  { path: '/accounts/new/AWS', title: 'nav:fallbackTitle', group: 'nav:sectionData' },
  { path: '/dashboard/7', title: 'nav:fallbackTitle', group: 'nav:sectionCost' },
  { path: '/agent-settings', title: 'nav:agentSettings', group: null },
])('$path is titled $title and lies in $group', ({ path, title, group }) => {
  expect(resolveRouteTitleKey(path)).toBe(title);
  expect(activeGroupKey(path)).toBe(group);
});

test('home is marked on its own path alone', () => {
  expect(itemActive('/', '/')).toBe(true);
  expect(itemActive('/bills', '/')).toBe(false);
});
