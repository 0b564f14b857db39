import type { TimePeriod } from '#common/billRecords.ts';
import { JobService } from '#page/api/JobService.ts';

/** Has the engine fetch the accounts' bills of some months (YYYY-MM). */
export const syncMonths = (accountIds: string[], timePeriod: TimePeriod) =>
  JobService.syncBills({
    accountIds,
    timePeriod,
    persistFullTimeRange: false,
    granularity: 'monthly',
    exportBills: false,
  });
