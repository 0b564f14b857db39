import {
  ChartColumn,
  Database,
  Download,
  Gauge,
  LayoutGrid,
  type LucideIcon,
  Share2,
  Sparkles,
  TriangleAlert,
} from 'lucide-react';
import { segmentAfter } from '#page/components/scopePaths.ts';

/** A view of a bill, as the bar above it offers it. */
export interface BillView {
  /** The value of the address parameter `tab`. */
  id: string;
  /** Message key of its name, namespace "bills". */
  key: string;
  icon: LucideIcon;
}

const view = (id: string, icon: LucideIcon): BillView => ({ id, key: `viewTabs.${id}`, icon });

const EXPLORER = view('explorer', ChartColumn);
const ANOMALY = view('anomaly', TriangleAlert);
const AI_USAGE = view('aiUsage', Sparkles);

/** Of one account. */
export const TABS: readonly BillView[] = [
  view('overview', Gauge),
  EXPLORER,
  ANOMALY,
  view('dashboard', LayoutGrid),
  view('export', Download),
  view('dataManagement', Database),
  view('shared', Share2),
];

/** Of all accounts together. */
export const PBILL_TAB_IDS: readonly string[] = ['overview', 'explorer', 'dashboard', 'export'];

/** Of an organisation or a cost centre. */
export const ALLOCATION_TABS: readonly BillView[] = [view('brief', Gauge), EXPLORER, ANOMALY];

/** A scope that another user shared never offers these. */
export const OWNER_ONLY_TAB_IDS: readonly string[] = ['overview', 'dashboard', 'export', 'dataManagement'];

export type BillScope = { kind: 'all' | 'allocation' } | { kind: 'account'; accountId: string };

/** The scope that a path of the bills section shows. The bare section counts as an account without an id. */
export function billScope(pathname: string): BillScope {
  if (pathname.endsWith('/bills/accounts')) return { kind: 'all' };
  if (pathname.includes('/bills/domain/')) return { kind: 'allocation' };
  return { kind: 'account', accountId: segmentAfter(pathname, 'account') };
}

/** The views of a scope in order. `aiUsage`: the account's provider has AI usage; all accounts together always do. */
export function billViews(kind: BillScope['kind'], shared: boolean, aiUsage: boolean): BillView[] {
  const listed = {
    all: TABS.filter(({ id }) => PBILL_TAB_IDS.includes(id)),
    allocation: ALLOCATION_TABS,
    account: TABS,
  }[kind];
  const withAiUsage = kind === 'all' || (kind === 'account' && aiUsage);
  return listed
    .filter(({ id }) => (shared ? !OWNER_ONLY_TAB_IDS.includes(id) : id !== 'shared'))
    .flatMap(each => (each === EXPLORER && withAiUsage ? [each, AI_USAGE] : [each]));
}

const HOMES = ['brief', 'overview', 'explorer'];

/** The view that an address without `tab` shows. */
export function homeView(views: readonly BillView[]): string {
  return HOMES.find(home => views.some(({ id }) => id === home)) ?? '';
}
