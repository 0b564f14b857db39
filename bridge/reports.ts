import { z } from 'zod';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { push, request, returns } from './table.ts';

const reportParams = z.object({
  accountId: z.string(),
  accountName: z.string().optional(),
  /** A period key. */
  period: z.string(),
  groupBy: z.string(),
  /** Empty for the account's own currency. */
  toCurrency: z.string(),
  defaultGroupBy: z.string(),
});
export type ReportParams = z.infer<typeof reportParams>;

export interface ReportMeta {
  id: string;
  workspaceId: string;
  accountId: string;
  accountName?: string;
  period: string;
  kind: string;
  year: string;
  /** Last day of the period, YYYY-MM-DD. */
  end: string;
  groupBy: string;
  toCurrency: string;
  /** A month viewed with the account's default group-by and its own currency. */
  isDefault: boolean;
  name?: string;
  /** Times in milliseconds since the epoch. */
  createdAt: number;
  updatedAt: number;
  openedAt: number;
  /** Time of the latest bill sync that the report knows. */
  syncAt?: string;
}

export interface ReportView {
  meta: ReportMeta;
  overview: Overview;
  /** A newer bill sync exists than the one this report was built from. */
  stale: boolean;
  latestSyncAt?: string;
}

export interface BillAiNotes {
  state: 'flat' | 'up' | 'down' | 'anomaly';
  headline: string;
  reasons: string[];
  notes: { daily: string; services: string; drivers: string; changes: string; anomaly: string };
  advice: string[];
  checks: { service: string; text: string }[];
}
export type BillAiResult = { ok: true; ai: BillAiNotes } | { ok: false; error: string };

const summary = z.record(z.string(), z.unknown());

export const reports = {
  open: request('report:open', [reportParams], returns<ReportView>()),
  refresh: request('report:refresh', [reportParams], returns<ReportView>()),
  pbillAi: request('report:pbill-ai', [summary, z.string()], returns<BillAiResult>()),
  ubillAi: request('report:ubill-ai', [summary, z.string()], returns<BillAiResult>()),
  /** Reaches every window. */
  onChanged: push('report:changed'),
};
