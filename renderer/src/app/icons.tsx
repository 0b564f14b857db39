// The frame's glyphs, by what they stand for. Sidebar, tabs and rail show the same one for the same page.
import {
  Activity,
  ArrowLeftRight,
  Bot,
  CalendarClock,
  CircleDollarSign,
  Cloud,
  House,
  LayoutDashboard,
  ReceiptText,
  RefreshCw,
  Share2,
  ShipWheel,
  SlidersHorizontal,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { BucketIcon } from '#page/components/BucketIcon.tsx';

export type Glyph = ComponentType<{ className?: string }>;

export {
  BucketIcon,
  House as HomeIcon,
  Bot as AgentIcon,
  ReceiptText as BillsIcon,
  Activity as AnomalyIcon,
  LayoutDashboard as DashboardIcon,
  ArrowLeftRight as AllocationIcon,
  ShipWheel as K8sGlyph,
  CalendarClock as CostReportIcon,
  Cloud as AccountsIcon,
  RefreshCw as SyncIcon,
  Share2 as SharingGlyph,
  CircleDollarSign as ExchangeIcon,
  Activity as ToolsIcon,
  SlidersHorizontal as AgentSettingsIcon,
};
