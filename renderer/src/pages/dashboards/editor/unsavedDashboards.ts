import { recallJson, remember } from '#page/config/remembered.ts';
import type { ParsedDashboard } from '../parsedDashboard.ts';

const KEY = 'dashboards.unsaved';

/** Edits that the engine doesn't hold yet. They outlive the program. */
export interface UnsavedDashboard {
  /** The workspace and the user: another engine may know another dashboard by the same id. */
  owner: string;
  id: string;
  /** What the edits were made on: others may have stored theirs since. */
  before: ParsedDashboard;
  edited: ParsedDashboard;
}

/** By the page that they were made in. */
export const unsavedDashboards = () => (recallJson(KEY) ?? {}) as Record<string, UnsavedDashboard>;

/** Null forgets them. */
export function keepUnsaved(page: string, unsaved: UnsavedDashboard | null): void {
  const { [page]: kept, ...others } = unsavedDashboards();
  if (unsaved) remember(KEY, JSON.stringify({ ...others, [page]: unsaved }));
  else if (kept) remember(KEY, JSON.stringify(others));
}
