import type {
  ABill,
  AnomalyAnswer,
  AnomalyDay,
  AnomalyResult,
  AnomalySummary,
  GroupKey,
  List,
  UBillAccount,
} from '#common/billRecords.ts';
import { displayKey } from '#page/components/displayKey.ts';
import { i18n } from '#page/config/i18n.ts';
import { normalizeAnomalySummary } from './anomalySummary.ts';

/** A day's bill, of an account or of an organisation, as far as the anomaly views read it. */
export interface AnomalyBill extends Pick<
  ABill,
  'timestamp' | 'granularity' | 'currency' | 'noData' | 'payment' | 'invoice' | 'coupon'
> {
  name?: string;
  /** Organisations: the accounts that are allocated to them. */
  byAccount?: List<UBillAccount>;
}

export interface AnomalyEntry {
  anomaly: AnomalyResult;
  bill: AnomalyBill;
}

/** What one column of an anomaly view shows: the whole scope, or one of its groups. */
export interface AnomalyExtData {
  groupBy: string;
  groupKey: GroupKey;
  summary: AnomalySummary;
  /** Oldest first. */
  anomalies: AnomalyEntry[];
  /** Organisations: the cost centre, as the engine knows it. */
  groupId?: string;
}

/** The engine's own name for the whole scope. */
export const wholeScopeKey = (groupBy: string) => `All Groups(${groupBy})`;

/** The key by which bills are filtered: the whole scope has none. */
export const filterKeyOf = ({ key }: Pick<GroupKey, 'key'>) => (key.startsWith('All Groups') ? undefined : key);

/** What is chosen and charted; costs without a region, say, have a group without a name. */
export function nameOfData({ groupBy, groupKey }: AnomalyExtData): string {
  const key = filterKeyOf(groupKey);
  return key === undefined ? i18n.t('bills:anomaly.allGroups') : displayKey(groupBy, key) || '—';
}

export function stripAnomalyMeta({ anomaly: _anomaly, groupKey: _key, resourceCount: _count, ...bill }: AnomalyDay) {
  return bill;
}

/** The whole scope first, then the groups as the engine orders them. */
export function buildAnomalyExtData(groupBy: string, answer: AnomalyAnswer): AnomalyExtData[] {
  const bucket = (groupKey: GroupKey, part: Pick<AnomalyAnswer, 'summary' | 'anomalies'>): AnomalyExtData => ({
    groupBy,
    groupKey,
    summary: normalizeAnomalySummary(part.summary),
    anomalies: (part.anomalies ?? []).map(day => ({ anomaly: day.anomaly, bill: stripAnomalyMeta(day) })),
  });
  const key = wholeScopeKey(groupBy);
  const whole = bucket({ key, desc: key }, answer);
  if (groupBy === 'total') return [whole];
  return [whole, ...(answer.groups ?? []).map(group => bucket(group.groupKey, group))];
}
