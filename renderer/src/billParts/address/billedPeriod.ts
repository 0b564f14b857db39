import { segments } from '#common/segments.ts';
import type { ExplorerPeriod } from './explorerPeriod.ts';

/**
 * The period as its bill is read: a range of days by months, as far as these are whole. Some accounts are billed by
 * whole months alone, and the days of such months add up to less than their bills.
 */
export function billedPeriod(period: ExplorerPeriod): ExplorerPeriod {
  const { viewType, pk } = period;
  const hasMonths =
    viewType === 'sdb' && segments(pk.start, pk.end).some(({ granularity }) => granularity === 'monthly');
  return hasMonths ? { ...period, granularity: 'monthly' } : period;
}
