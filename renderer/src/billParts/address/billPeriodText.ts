import { isWholeMonths } from '#common/period.ts';
import type { ExplorerPeriod } from './explorerPeriod.ts';

/** The period as tabs name it: by its months only where these are whole. */
export function billPeriodText({ viewType, month, day, startMonth, endMonth, pk }: ExplorerPeriod): string {
  if (viewType === 'smbd') return day;
  if (viewType === 'smb') return month;
  const [start, end] = isWholeMonths(pk.start, pk.end) ? [startMonth, endMonth] : [pk.start, pk.end];
  return start === end ? start : `${start} ~ ${end}`;
}
