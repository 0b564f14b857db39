import type { ReportParams, ReportView } from '#bridge/reports.ts';
import type { AnomalyDay } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { TOP_ITEMS } from '#common/overview/computeOverview.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';

/**
 * The stored brief of what the page shows. It knows of syncs, but neither of corrections nor of other parameters for
 * anomalies: those have it built anew. `days`: the verdicts on the page, as far as they are known.
 */
export async function openReport(
  params: ReportParams,
  shown: Overview,
  days: readonly AnomalyDay[] | undefined,
): Promise<ReportView> {
  const began = Date.now();
  const report = await window.qan.reports.open(params);
  // A stale one says so, and leaves it to the user.
  const isNew = report.meta.updatedAt >= began;
  const isSame = haveSameAmounts(report.overview, shown) && (!days || hasSameAnomalies(report.overview, days));
  return report.stale || isNew || isSame ? report : window.qan.reports.refresh(params);
}

function haveSameAmounts(one: Overview, other: Overview): boolean {
  const [ours, theirs] = [one, other].map(({ totals, services }) => [
    // The months before are corrected, too.
    { service: '', currTotal: totals.curr, prevTotal: totals.prev },
    // Groups of one amount have no order.
    ...services.items.toSorted((a, b) => (a.service < b.service ? -1 : 1)),
  ]);
  const isNear = (amount: number, to: number) => Math.abs(amount - to) < EPSILON;
  return (
    ours!.length === theirs!.length &&
    ours!.every(({ service, currTotal, prevTotal }, at) => {
      const their = theirs![at]!;
      // A virtual tag's value may have another name by now.
      return service === their.service && isNear(currTotal, their.currTotal) && isNear(prevTotal, their.prevTotal);
    })
  );
}

/** A brief keeps the largest ones alone. */
function hasSameAnomalies({ anomalies: { items } }: Overview, days: readonly AnomalyDay[]): boolean {
  const flagged = new Set(
    days.flatMap(({ timestamp, anomaly }) =>
      (['onDemand', 'subscription'] as const)
        .filter(chargeType => anomaly?.payment?.[chargeType]?.range?.isAnomaly)
        .map(chargeType => `${timestamp.slice(0, 10)} ${chargeType}`),
    ),
  );
  return (
    items.length === Math.min(flagged.size, TOP_ITEMS) &&
    items.every(({ ts, chargeType }) => flagged.has(`${ts.slice(0, 10)} ${chargeType}`))
  );
}
