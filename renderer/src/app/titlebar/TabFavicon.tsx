/*
 * Picks the small icon that stands for a tab. An icon in the tab's meta wins; without one the path
 * decides, through a table of prefixes that falls back to the home icon. Site icons are laid over
 * a globe, which is what remains when the image can't be loaded.
 */
import { Bell, Boxes, Cloud, Globe, Server, Sparkles, Tags } from 'lucide-react';
import { createElement, useState } from 'react';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import type { TabMeta } from '#page/config/settingsStorage.ts';
import {
  AccountsIcon,
  AgentIcon,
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
} from '../icons.tsx';

/**
 * The first match wins. No entry here is the start of another, so the order is free, but one such
 * as '/bills/x' would have to stand before '/bills'.
 */
const GLYPHS: readonly [prefix: string, glyph: Glyph][] = [
  ['/bills', BillsIcon],
  ['/anomaly', AnomalyIcon],
  ['/dashboard', DashboardIcon],
  ['/allocation', AllocationIcon],
  ['/vtags', Tags],
  ['/exchange', ExchangeIcon],
  ['/k8s', K8sGlyph],
  ['/sharing', SharingGlyph],
  ['/accounts', AccountsIcon],
  ['/resources', Boxes],
  ['/sync', SyncIcon],
  ['/bill-exports', BucketIcon],
  ['/tools', ToolsIcon],
  ['/workspaces', Server],
  ['/analysis', Sparkles],
  ['/notifications', Bell],
  ['/cost-reports', CostReportIcon],
  ['/browser', Globe],
  ['/agent', AgentIcon],
];

/**
 * '/k8s/nodes' gives K8sGlyph, while '/' matches no entry and gives HomeIcon.
 */
export function tabIcon(pathname: string): Glyph {
  return GLYPHS.find(([prefix]) => pathname.startsWith(prefix))?.[1] ?? HomeIcon;
}

interface TabFaviconProps {
  meta: TabMeta | null;
  pathname: string;
  active: boolean;
}

export function TabFavicon({ meta, pathname, active }: TabFaviconProps) {
  const icon = meta?.icon;
  switch (icon?.type) {
    case 'provider':
      return <ProviderLogo type={icon.provider} size="xs" />;
    case 'domain':
      return <ScopeAvatar name={icon.name} size="xs" />;
    case 'all-accounts':
      return (
        <span className="grid size-5 shrink-0 place-items-center rounded-full bg-primary text-primary-foreground">
          <Cloud aria-hidden className="size-3" />
        </span>
      );
    case 'favicon':
      // The key mounts a new SiteIcon for a new address. Without it, a failure on one site would
      // also hide the icon of the next.
      return <SiteIcon key={icon.url} url={icon.url} />;
    // Reached both when there is no meta and when the meta has no icon.
    case undefined:
      return createElement(tabIcon(pathname), {
        className: cn('size-4 shrink-0', active ? 'text-brand' : 'text-muted-on-shell group-hover/tab:text-foreground'),
      });
  }
}

function SiteIcon({ url }: { url: string }) {
  const [failed, setFailed] = useState(false);
  return (
    <span className="relative size-4 shrink-0 text-muted-on-shell">
      <Globe aria-hidden className="size-4" />
      {!failed && <img alt="" src={url} className="absolute inset-0 size-4" onError={() => setFailed(true)} />}
    </span>
  );
}
