import type { BillViewType } from './explorerPeriod.ts';

interface PeriodTexts {
  month?: string | undefined;
  day?: string | undefined;
  start?: string | undefined;
  end?: string | undefined;
}

/** The period as tabs and the agent name it. */
export function billPeriodText(viewType: BillViewType, { month, day, start, end }: PeriodTexts): string {
  if (viewType === 'smbd') return day ?? '';
  if (viewType === 'smb') return month ?? '';
  return start && end && start !== end ? `${start} ~ ${end}` : start || end || '';
}
