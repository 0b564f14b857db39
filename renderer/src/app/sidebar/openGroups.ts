import { recallJson, remember } from '#page/config/remembered.ts';
import { activeGroupKey } from '../navigation.ts';

export const NAV_OPEN_GROUP_KEY = 'nav:openGroup';

/** The unfolded groups in the order of their opening; the one of the path when none are stored. */
export function readOpenGroups(path: string): string[] {
  const stored = recallJson(NAV_OPEN_GROUP_KEY);
  if (Array.isArray(stored) && stored.every(key => typeof key === 'string')) return [...new Set(stored)];
  return withActiveGroup([], path);
}

export const writeOpenGroups = (groups: readonly string[]): void =>
  remember(NAV_OPEN_GROUP_KEY, JSON.stringify(groups));

/** Coming to a page opens its group; none is ever closed by itself. */
export function withActiveGroup(groups: string[], path: string): string[] {
  const active = activeGroupKey(path);
  return active === null || groups.includes(active) ? groups : [...groups, active];
}
