/*
 * Gives a job type its icon, colour and translated label, for the table's cells, filters and
 * search.
 */
import { CircleDollarSign, LayoutDashboard, type LucideIcon, Server, Upload } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';
import { i18n } from '#page/config/i18n.ts';

/**
 * For types that the map below doesn't hold.
 */
const GENERIC = { Icon: LayoutDashboard, color: 'text-muted-on-shell' };
const BILLS = { Icon: CircleDollarSign, color: 'text-success' };
/**
 * The type codes are compared exactly, case included. Both kinds of bill sync share one look.
 */
const looks = new Map<string, { Icon: LucideIcon; color: string }>([
  ['SyncBills', BILLS],
  ['SyncAccumulatedBills', BILLS],
  ['ExportBills', { Icon: Upload, color: 'text-muted-on-shell' }],
  ['SyncResource', { Icon: Server, color: 'text-violet-500' }],
]);

/** The type's code where it has no text. */
export const jobTypeLabel = (type: string): string => i18n.t(`sync:type.${type}`, { defaultValue: type });

export function JobTypeIcon({ type }: { type: string }) {
  const { Icon, color } = looks.get(type) ?? GENERIC;
  return <Icon aria-hidden className={cn('size-4 shrink-0', color)} />;
}
