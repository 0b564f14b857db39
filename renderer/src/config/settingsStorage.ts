import { recallJson, remember } from './remembered.ts';

/** What a page publishes about the tab that shows it. */
export interface TabMeta {
  title: string;
  /** Shown after the title, for instance the current view of a bill. */
  subtitle?: string;
  /** Heading of the tab's hover card. */
  kind: string;
  fields: { label: string; value: string }[];
  icon?: TabIcon;
}

export type TabIcon =
  | { type: 'provider'; provider: string }
  | { type: 'domain'; name: string }
  | { type: 'all-accounts' }
  | { type: 'favicon'; url: string };

export interface StoredPaneGroup {
  tabs: string[];
  tabMetas: (TabMeta | null)[];
  activeTabIndex: number;
}

/** The page's own preferences. They belong to the computer, not to a workspace. */
export interface StoredSettings {
  language?: string;
  theme?: string;
  currency?: string;
  sidebarCollapsed?: boolean;
  paneGroups?: StoredPaneGroup[];
  focusedGroupIndex?: number;
  splitRatio?: number;
  /** The form of one pane group, read only where `paneGroups` is missing. */
  tabs?: string[];
  tabMetas?: (TabMeta | null)[];
  activeTabIndex?: number;
  agentPanelWidth?: number;
  allocationTreeWidth?: number;
}

export const SETTINGS_KEY = 'qan.settings';

/** Always an object; its fields are as stored, so each reader checks the one that it uses. */
export function readSettings(): StoredSettings {
  const stored = recallJson(SETTINGS_KEY);
  return typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? stored : {};
}

/** Sets the fields in `patch` and keeps all others. */
export const writeSettings = (patch: StoredSettings): void =>
  remember(SETTINGS_KEY, JSON.stringify({ ...readSettings(), ...patch }));
