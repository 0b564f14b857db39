import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import type { ExplorerPeriod } from './explorerPeriod.ts';

/** What a channel is sent of a bill over several accounts, but for whose bill it is. */
export function wholeBillPayload(period: ExplorerPeriod, toCurrency: string): Omit<NotifyPayload, 'topic'> {
  const { isHistory, viewType, granularity, month, day, report } = period;
  const single = viewType === 'smbd' ? day : month;
  return {
    accountId: '',
    groupBy: '',
    groupKey: '',
    timePeriod: isHistory ? { start: report.start, end: report.end } : { start: single, end: single },
    granularity: isHistory ? report.granularity : granularity,
    dims: [],
    toCurrency,
  };
}
