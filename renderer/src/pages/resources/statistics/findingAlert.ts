import type { LucideIcon } from 'lucide-react';
import type { KpiAlert } from './toggleAlertFilter.ts';

/** The one finding of a product that its list can be narrowed to, where there is any. */
export const findingAlert = (
  flag: string,
  count: number,
  { label, icon }: { label: string; icon: LucideIcon },
): KpiAlert[] =>
  count > 0 ? [{ id: flag, label, count, tone: 'high', icon, filter: { id: 'flags', value: flag, label } }] : [];
