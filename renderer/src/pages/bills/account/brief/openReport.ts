import type { ReportParams, ReportView } from '#bridge/reports.ts';
import { EPSILON } from '#common/money.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';

/** The stored brief of what the page shows. It knows of syncs, but not of corrections: those have it built anew. */
export async function openReport(params: ReportParams, shown: Overview): Promise<ReportView> {
  const began = Date.now();
  const report = await window.qan.reports.open(params);
  // A stale one says so, and leaves it to the user.
  const isNew = report.meta.updatedAt >= began;
  return report.stale || isNew || haveSameAmounts(report.overview, shown) ? report : window.qan.reports.refresh(params);
}

function haveSameAmounts(one: Overview, other: Overview): boolean {
  const [ours, theirs] = [one, other].map(({ totals, services }) => [
    totals.curr,
    ...services.items.map(({ currTotal }) => currTotal),
  ]);
  return ours!.length === theirs!.length && ours!.every((amount, at) => Math.abs(amount - theirs![at]!) < EPSILON);
}
