import { readSettings, writeSettings } from '#page/config/settingsStorage.ts';
import { HOME, type Panes, restorePanes, storedForm } from './paneModel.ts';

let leaving = false;

export function savePanes(panes: Panes): void {
  if (!leaving) writeSettings(storedForm(panes));
}

/** What the window showed last. */
export function storedPath(): string {
  const [group] = restorePanes(readSettings(), true).groups;
  return group!.tabs.find(({ id }) => id === group!.activeId)!.path;
}

/** The page's last word before it reloads in another workspace: tabs saved after it would bring the old ones back. */
export function leaveForWorkspace(workspaceId: string): void {
  const group = { tabs: [workspaceId ? HOME : '/workspaces'], tabMetas: [], activeTabIndex: 0 };
  writeSettings({ ...group, paneGroups: [group], focusedGroupIndex: 0 });
  leaving = true;
}
