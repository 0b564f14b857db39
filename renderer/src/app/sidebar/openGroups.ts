import { activeGroupKey } from '../navigation.ts';

export const NAV_OPEN_GROUP_KEY = 'nav:openGroup';

/** The unfolded groups in the order of their opening; the one of the path when none are stored. */
export function readOpenGroups(path: string): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(NAV_OPEN_GROUP_KEY) ?? 'null');
    if (Array.isArray(stored) && stored.every(key => typeof key === 'string')) return [...new Set(stored)];
  } catch {
    // Unreadable: as if nothing were stored.
  }
  return withActiveGroup([], path);
}

export function writeOpenGroups(groups: readonly string[]): void {
  try {
    localStorage.setItem(NAV_OPEN_GROUP_KEY, JSON.stringify(groups));
  } catch {
    // A full storage costs the memory of the fold, nothing else.
  }
}

/** Coming to a page opens its group; none is ever closed by itself. */
export function withActiveGroup(groups: string[], path: string): string[] {
  const active = activeGroupKey(path);
  return active === null || groups.includes(active) ? groups : [...groups, active];
}
