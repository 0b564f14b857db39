/*
 * Holds the sidebar's groups and derives from them the title of a route and the item and group
 * that a path marks. Titles come from a lookup by exact path first, then from rules for pages
 * below an item; marking goes by path prefix instead. An item added to `NAV_GROUPS` therefore gets
 * its title and its marking at once, but its subpages get a title only through
 * `resolveRouteTitleKey`.
 */
import { Banknote, Bell, Boxes, Database, Layers, Tags, Wallet } from 'lucide-react';
import {
  AccountsIcon,
  AgentIcon,
  AgentSettingsIcon,
  AllocationIcon,
  AnomalyIcon,
  BillsIcon,
  BucketIcon,
  CostReportIcon,
  DashboardIcon,
  ExchangeIcon,
  type Glyph,
  HomeIcon,
  K8sGlyph,
  SharingGlyph,
  SyncIcon,
  ToolsIcon,
} from './icons.tsx';

export interface NavItem {
  path: string;
  labelKey: string;
  icon: Glyph;
}

/** A group of one item is shown as that item; only larger ones have a title, an icon and can be folded. */
export interface NavGroup {
  /**
   * Also identifies the group: `activeGroupKey` returns it, so it must differ between foldable
   * groups.
   */
  labelKey: string;
  icon?: Glyph;
  /**
   * The tuple type rules out an empty group, so a first item can be relied on.
   */
  items: readonly [NavItem, ...NavItem[]];
}

/**
 * Shared by both lists, so the settings can be reached with or without a workspace.
 */
const AGENT_SETTINGS: NavGroup = {
  labelKey: 'nav:agentSettings',
  items: [{ path: '/agent-settings', labelKey: 'nav:agentSettings', icon: AgentSettingsIcon }],
};

export const NAV_GROUPS: readonly NavGroup[] = [
  { labelKey: 'nav:sectionOverview', items: [{ path: '/', labelKey: 'nav:home', icon: HomeIcon }] },
  { labelKey: 'nav:sectionAgent', items: [{ path: '/agent', labelKey: 'nav:agent', icon: AgentIcon }] },
  {
    labelKey: 'nav:sectionCost',
    icon: Banknote,
    items: [
      { path: '/bills', labelKey: 'nav:bills', icon: BillsIcon },
      { path: '/anomaly', labelKey: 'nav:anomaly', icon: AnomalyIcon },
      { path: '/dashboard', labelKey: 'nav:dashboard', icon: DashboardIcon },
      { path: '/allocation', labelKey: 'nav:allocation', icon: AllocationIcon },
      { path: '/vtags', labelKey: 'nav:vtags', icon: Tags },
      { path: '/budgets', labelKey: 'nav:budgets', icon: Wallet },
      { path: '/k8s', labelKey: 'nav:k8s', icon: K8sGlyph },
      { path: '/cost-reports', labelKey: 'nav:costReports', icon: CostReportIcon },
    ],
  },
  { labelKey: 'nav:sectionResource', items: [{ path: '/resources', labelKey: 'nav:resources', icon: Boxes }] },
  {
    labelKey: 'nav:sectionData',
    icon: Database,
    items: [
      { path: '/accounts', labelKey: 'nav:accounts', icon: AccountsIcon },
      { path: '/sync', labelKey: 'nav:sync', icon: SyncIcon },
      { path: '/bill-exports', labelKey: 'nav:billExports', icon: BucketIcon },
      { path: '/sharing', labelKey: 'nav:sharing', icon: SharingGlyph },
      { path: '/exchange', labelKey: 'nav:exchange', icon: ExchangeIcon },
    ],
  },
  { labelKey: 'nav:sectionTools', items: [{ path: '/tools', labelKey: 'nav:tools', icon: ToolsIcon }] },
  {
    labelKey: 'nav:sectionNotification',
    items: [{ path: '/notifications', labelKey: 'nav:notifications', icon: Bell }],
  },
  AGENT_SETTINGS,
];

/** What there is to do before a workspace has been entered and signed in to. */
export const NAV_GROUPS_OUTSIDE: readonly NavGroup[] = [
  {
    labelKey: 'common:workspace.pageTitle',
    items: [{ path: '/workspaces', labelKey: 'common:workspace.pageTitle', icon: Layers }],
  },
  AGENT_SETTINGS,
];

const TITLED_ITEMS = NAV_GROUPS.flatMap(group => group.items);
/**
 * /analysis has a title but no item in the sidebar, so it is added by hand.
 */
export const ROUTE_TITLE_KEYS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(TITLED_ITEMS.map(item => [item.path, item.labelKey])),
  '/analysis': 'nav:analysis',
};

/**
 * Roots that lend their title to the pages below them: /bills/account/7 is titled like /bills.
 * /dashboard isn't among them, so /dashboard/7 gets the fallback. Each root needs an entry in
 * `ROUTE_TITLE_KEYS`, or its subpages get the fallback too.
 */
const TITLED_ROOTS = ['/bills', '/anomaly', '/allocation', '/resources', '/budgets'];

/** Takes a path without its query string. */
export function resolveRouteTitleKey(path: string): string {
  const exact = ROUTE_TITLE_KEYS[path];
  if (exact) return exact;
  // Exactly one segment after /accounts, so /accounts/new matches and /accounts/new/AWS doesn't.
  // The list itself was already found by its exact path.
  if (/^\/accounts\/[^/]+$/.test(path)) return 'nav:accountDetail';
  const root = TITLED_ROOTS.find(each => path.startsWith(`${each}/`));
  return (root && ROUTE_TITLE_KEYS[root]) ?? 'nav:fallbackTitle';
}

export function itemActive(path: string, itemPath: string): boolean {
  // The slash after the item's path keeps /billsx from marking /bills. Home matches only itself,
  // as it would otherwise be taken for a parent.
  return path === itemPath || (itemPath !== '/' && path.startsWith(`${itemPath}/`));
}

export function groupMatchesPath(group: NavGroup, path: string): boolean {
  return group.items.some(item => itemActive(path, item.path));
}

/** The foldable group that holds the path, if any. */
export function activeGroupKey(path: string): string | null {
  // Groups of one item are skipped, having nothing to unfold, so "/" and /agent-settings give
  // null. Should two groups match, the first in the list wins.
  return NAV_GROUPS.find(group => group.items.length > 1 && groupMatchesPath(group, path))?.labelKey ?? null;
}
