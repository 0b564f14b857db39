import type { UBillAnomalyPlane } from '#page/api/organisationCalls.ts';
import { normalizeAnomalySummary } from '../days/anomalySummary.ts';
import type { AnomalyExtData } from '../days/buildAnomalyExtData.ts';

/** What a column of an organisation's view shows. It carries the id by which the engine knows it. */
export type AnomalyBucket = AnomalyExtData & { groupId: string };

/** The whole scope first, then the cost centres below it; a single one would only repeat the whole. */
export function buildDBuckets(plane: UBillAnomalyPlane, wholeName: string, scopeId: string): AnomalyBucket[] {
  const bucket = (groupId: string, name: string, part: UBillAnomalyPlane): AnomalyBucket => ({
    groupId,
    groupBy: 'unit',
    groupKey: { key: name, desc: name },
    summary: normalizeAnomalySummary(part.summary),
    anomalies: (part.anomalies ?? []).map(day => ({ anomaly: day.anomaly, bill: day })),
  });
  const whole = bucket(scopeId, wholeName, plane);
  const centres = (plane.children ?? []).filter(({ shortName, fullName }) => shortName !== '/' && fullName !== '/');
  if (centres.length < 2) return [whole];
  return [whole, ...centres.map(centre => bucket(centre.id, centre.shortName || centre.fullName || centre.id, centre))];
}
