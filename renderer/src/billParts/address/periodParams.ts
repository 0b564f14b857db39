import type { PeriodKey } from '#common/period.ts';
import type { AddressPatch } from './BillsViewParams.ts';

/** How a chosen period is written into the address. */
export function periodParams(key: PeriodKey): AddressPatch {
  const period = /^\d{4}-\d{2}$/.test(key) ? { month: key, period: null } : { period: key };
  return { ...period, type: null, view: null, day: null, start: null, end: null };
}
