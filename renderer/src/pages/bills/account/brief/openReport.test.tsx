import { expect, test, vi } from 'vitest';
import type { ReportParams, ReportView } from '#bridge/reports.ts';
import { openReport } from './openReport.ts';

const costing = (services: number[], before = 90, names = ['Shop', 'Search']) => ({
  anomalies: { available: true, items: [{ ts: '2024-05-16', chargeType: 'onDemand' }] },
  totals: { curr: services.reduce((sum, each) => sum + each, 0), prev: before },
  services: {
    items: services.map((currTotal, at) => ({ service: names[at], currTotal, prevTotal: before / services.length })),
  },
});
const params = { accountId: 'a1', period: '2024-05' } as ReportParams;

const judged = (timestamp: string, isAnomaly: boolean) => ({
  timestamp,
  anomaly: { payment: { onDemand: { range: { isAnomaly } }, subscription: { range: { isAnomaly: false } } } },
});

test.each([
  { case: 'what the page shows', stored: [60, 40], built: 0 },
  { case: 'another total', stored: [60, 39], built: 1 },
  { case: 'other groups, as after new values of a virtual tag', stored: [50, 50], built: 1 },
  { case: 'the old name of a group', stored: [60, 40], names: ['Store', 'Search'], built: 1 },
  { case: 'another cost of the month before', stored: [60, 40], before: 80, built: 1 },
  { case: 'another total, but is known to be stale', stored: [60, 39], stale: true, built: 0 },
  { case: 'an anomaly that the page no longer shows', stored: [60, 40], flagged: [], built: 1 },
  { case: 'one anomaly of two', stored: [60, 40], flagged: ['2024-05-16', '2024-05-17'], built: 1 },
])(
  'a stored brief that has $case is built anew $built times',
  async ({ stored, before, names, stale = false, flagged = ['2024-05-16'], built }) => {
    const days = ['2024-05-15', '2024-05-16', '2024-05-17'].map(day => judged(day, flagged.includes(day)));
    const view = { overview: costing(stored, before, names), stale, meta: { updatedAt: 0 } } as unknown as ReportView;
    const fresh = { ...view, overview: costing([60, 40]) } as unknown as ReportView;
    const refresh = vi.fn(async () => fresh);
    vi.stubGlobal('qan', { reports: { open: async () => view, refresh } });
    const opened = await openReport(params, costing([60, 40]) as never, days as never);
    expect(refresh).toHaveBeenCalledTimes(built);
    expect(opened).toBe(built ? fresh : view);
  },
);
