import { JobService } from '#page/api/JobService.ts';

/** Has the engine fetch one account's bills of a month (YYYY-MM). */
export const syncMonth = (accountId: string, month: string) =>
  JobService.syncBills({
    accountIds: [accountId],
    timePeriod: { start: month, end: month },
    persistFullTimeRange: false,
    granularity: 'monthly',
    exportBills: false,
  });
