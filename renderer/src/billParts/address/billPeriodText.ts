import { isWholeMonths } from '#common/period.ts';
import type { ExplorerPeriod } from './explorerPeriod.ts';

/** The period as tabs name it: by its months only where these are whole. */
export function billPeriodText({ viewType, month, day, pk }: ExplorerPeriod): string {
  if (viewType === 'smbd') return day;
  if (viewType === 'smb') return month;
  const hasWholeMonths = viewType === 'history' && isWholeMonths(pk.start, pk.end);
  const [start, end] = hasWholeMonths ? [pk.start.slice(0, 7), month] : [pk.start, pk.end];
  return start === end ? start : `${start} ~ ${end}`;
}
