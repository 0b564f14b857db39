import type { BillQuery } from '#common/billRequests.ts';

/** Asks what an account cost in each month, in its own currency. */
export const monthlyTotals = (start: string, end: string): BillQuery => ({
  granularity: 'monthly',
  groupBy: 'total',
  timePeriod: { start, end },
  includes: { dimensions: [] },
  toCurrency: '',
});
