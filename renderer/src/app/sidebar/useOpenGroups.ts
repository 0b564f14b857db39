/*
 * Keeps the list of open groups in state, adds the group of a new path and stores the list on
 * mount and after each change.
 */
import { useEffect, useState } from 'react';
import { toggled } from '#page/components/toggled.ts';
import { readOpenGroups, withActiveGroup, writeOpenGroups } from './openGroups.ts';

/** The unfolded groups of the navigation, and what folds one or unfolds it. */
export function useOpenGroups(path: string): [string[], (labelKey: string) => void] {
  const [open, setOpen] = useState(() => withActiveGroup(readOpenGroups(path), path));
  const [seenPath, setSeenPath] = useState(path);
  // Setting state while rendering lets React render again before anything is shown. seenPath
  // limits this to a change of path; otherwise a group folded by hand would open again at once.
  if (path !== seenPath) {
    setSeenPath(path);
    setOpen(withActiveGroup(open, path));
  }
  useEffect(() => writeOpenGroups(open), [open]);
  const toggle = (labelKey: string) => setOpen(now => toggled(now, labelKey));
  return [open, toggle];
}
