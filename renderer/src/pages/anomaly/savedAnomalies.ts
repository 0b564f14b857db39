// The engine keeps how many anomalies it found, for each account and month. Here they are counted for any span of days.
import type { ABill } from '#common/billRecords.ts';
import { supportsDailyCostData } from '#common/estimates.ts';
import { formatDate, monthEnd } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import type { AnomalyMonthSummary as SavedAnomalySummary } from '#page/api/accountBillCalls.ts';
import type { ApiEnvelope } from '#page/api/apiRequest.ts';

export type SummarisedAccount = Pick<ABill, 'id' | 'name' | 'type' | 'noData'>;

export interface AnomalyAccountRow {
  accountId: string;
  accountName: string;
  accountType: string;
  count: number;
}

export interface SavedAnomalyHighlights {
  /** Only accounts whose number is known for the whole span. */
  accountRows: AnomalyAccountRow[];
  pending: { accountId: string; month: string; reason: 'missing' | 'stale' }[];
}

/** At most so many summaries are read at once. */
const BATCH = 4;

export const summaryMonths = (start: string, end: string) => bucketsOf({ start, end }, 'monthly');

type ReadSummaries = (
  month: string,
  options: { readOnly: true },
) => Promise<ApiEnvelope<{ list?: SavedAnomalySummary[] | null }>>;

export async function readSavedAnomalySummaries(
  start: string,
  end: string,
  read: ReadSummaries,
): Promise<SavedAnomalySummary[]> {
  const months = summaryMonths(start, end);
  const summaries: SavedAnomalySummary[] = [];
  for (let from = 0; from < months.length; from += BATCH) {
    const batch = months.slice(from, from + BATCH);
    // Batch after batch: a long span must not flood the engine.
    for (const answer of await Promise.all(batch.map(month => read(month, { readOnly: true })))) {
      if (answer.code !== 0) throw new Error('Unable to read saved anomaly summaries');
      summaries.push(...(answer.data?.list ?? []));
    }
  }
  return summaries;
}

/** The accounts whose days can be judged, each once: an id keeps its first place and its last fields. */
export function dailySummaryAccounts(accounts: readonly SummarisedAccount[]): SummarisedAccount[] {
  return [...new Map(accounts.filter(({ type }) => supportsDailyCostData(type)).map(one => [one.id, one])).values()];
}

const isCount = (value: unknown, least: number): value is number =>
  Number.isSafeInteger(value) && Number(value) >= least;

const savedAt = ({ at }: SavedAnomalySummary) => Date.parse(at ?? '');

function latestSummaries(summaries: readonly SavedAnomalySummary[]): Map<string, SavedAnomalySummary> {
  const latest = new Map<string, SavedAnomalySummary>();
  for (const summary of summaries) {
    const key = `${summary.accountId}\n${summary.month}`;
    const kept = latest.get(key);
    if (!kept || Number.isNaN(savedAt(kept)) || savedAt(summary) > savedAt(kept)) latest.set(key, summary);
  }
  return latest;
}

/** The counts by day, or undefined where they don't make up the month's count. */
function completeDailyCounts({ month, count, dailyCounts }: SavedAnomalySummary): Map<string, number> | undefined {
  const days = new Map<string, number>();
  let sum = 0;
  for (const day of dailyCounts ?? []) {
    const known = /^\d{4}-\d{2}-\d{2}$/.test(day.date) && day.date.startsWith(month) && !days.has(day.date);
    if (!known || !isCount(day.count, 1)) return undefined;
    days.set(day.date, day.count);
    sum += day.count;
  }
  return sum === count ? days : undefined;
}

function countOfMonth(summary: SavedAnomalySummary, start: string, end: string, asOf: string): number | undefined {
  const first = `${summary.month}-01`;
  const last = monthEnd(first);
  const whole = start <= first && end >= (asOf < last ? asOf : last);
  if (whole && isCount(summary.count, 0)) return summary.count;
  const days = completeDailyCounts(summary);
  if (!days) return undefined;
  let sum = 0;
  for (const [date, count] of days) if (date >= start && date <= end) sum += count;
  return sum;
}

function isStale(summary: SavedAnomalySummary, asOf: string): boolean {
  const saved = savedAt(summary);
  if (Number.isNaN(saved)) return true;
  const outdated = summary.month === asOf.slice(0, 7) && formatDate(new Date(saved)) < asOf;
  return outdated || (Number(summary.count) > 0 && !completeDailyCounts(summary));
}

export function savedAnomalyHighlights(
  accounts: readonly SummarisedAccount[],
  summaries: readonly SavedAnomalySummary[],
  start: string,
  end: string,
  asOf: string,
): SavedAnomalyHighlights {
  const latest = latestSummaries(summaries);
  const months = summaryMonths(start, end);
  const accountRows: AnomalyAccountRow[] = [];
  const pending: SavedAnomalyHighlights['pending'] = [];
  for (const { id: accountId, name, type } of dailySummaryAccounts(accounts)) {
    let total = 0;
    let complete = true;
    for (const month of months) {
      const summary = latest.get(`${accountId}\n${month}`);
      const count = summary && countOfMonth(summary, start, end, asOf);
      if (count === undefined) complete = false;
      else total += count;
      if (!summary) pending.push({ accountId, month, reason: 'missing' });
      else if (isStale(summary, asOf)) pending.push({ accountId, month, reason: 'stale' });
    }
    if (complete && total > 0) {
      accountRows.push({ accountId, accountName: name || accountId, accountType: type, count: total });
    }
  }
  accountRows.sort((a, b) => b.count - a.count || a.accountName.localeCompare(b.accountName));
  return { accountRows, pending };
}
