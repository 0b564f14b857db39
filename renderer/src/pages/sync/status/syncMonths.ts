import type { TimePeriod } from '#common/billRecords.ts';
import { JobService } from '#page/api/JobService.ts';

/** Has the engine fetch one account's bills of some months (YYYY-MM). */
export const syncMonths = (accountId: string, timePeriod: TimePeriod) =>
  JobService.syncBills({
    accountIds: [accountId],
    timePeriod,
    persistFullTimeRange: false,
    granularity: 'monthly',
    exportBills: false,
  });
