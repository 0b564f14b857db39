import { expect, test, vi } from 'vitest';
import type { ReportParams, ReportView } from '#bridge/reports.ts';
import { openReport } from './openReport.ts';

const costing = (...services: number[]) => ({
  totals: { curr: services.reduce((sum, each) => sum + each, 0) },
  services: { items: services.map(currTotal => ({ currTotal })) },
});
const params = { accountId: 'a1', period: '2024-05' } as ReportParams;

test.each([
  { case: 'what the page shows', stored: [60, 40], built: 0 },
  { case: 'another total', stored: [60, 39], built: 1 },
  { case: 'other groups, as after new values of a virtual tag', stored: [50, 50], built: 1 },
  { case: 'another total, but is known to be stale', stored: [60, 39], stale: true, built: 0 },
])('a stored brief that has $case is built anew $built times', async ({ stored, stale = false, built }) => {
  const view = { overview: costing(...stored), stale, meta: { updatedAt: 0 } } as unknown as ReportView;
  const fresh = { ...view, overview: costing(60, 40) } as unknown as ReportView;
  const refresh = vi.fn(async () => fresh);
  vi.stubGlobal('qan', { reports: { open: async () => view, refresh } });
  const opened = await openReport(params, costing(60, 40) as never);
  expect(refresh).toHaveBeenCalledTimes(built);
  expect(opened).toBe(built ? fresh : view);
});
