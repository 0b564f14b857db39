import type { BadgeVariant } from '#page/components/Badge.tsx';
import type { DayState } from './incidentDays.ts';

/** Bars and legend. */
export const BAR_COLOR: Readonly<Record<DayState, string>> = {
  outage: 'bg-destructive',
  degraded: 'bg-chart-3',
  info: 'bg-info',
  none: 'bg-success/35',
  unknown: 'bg-foreground/12',
};

/** The dot of what is going on: alone it needs the full colour. */
export const DOT_COLOR: Readonly<Record<DayState, string>> = {
  ...BAR_COLOR,
  none: 'bg-success',
  unknown: 'bg-foreground/25',
};

export const PILL: Readonly<Record<DayState, BadgeVariant>> = {
  outage: 'destructive',
  degraded: 'warning',
  info: 'info',
  none: 'secondary',
  unknown: 'secondary',
};
