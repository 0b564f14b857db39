import type {
  ABill,
  AnomalyAnswer,
  BillIncludes,
  Granularity,
  List,
  ResourceBillSummary,
  TimePeriod,
} from '#common/billRecords.ts';
import { pathTo } from '#common/pathTo.ts';
import type { OverviewAnomaly, OverviewResourceRow } from '#common/overview/overviewRecords.ts';
import { readAmounts } from '#common/readAmounts.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';

const RES_PAGE = 500;
/** Of the dearest resources. */
const RANGE_LIMIT = 5;

/** One read of the engine; it fails with the engine's own words. */
export type QanRequest = <Data>(method: 'GET' | 'POST', path: string, body?: unknown) => Promise<Data>;

interface Envelope {
  code?: number;
  data?: unknown;
  error?: { message?: string } | null;
}

export const qanRequest =
  (send: (request: ApiRequest) => Promise<ApiResponse>): QanRequest =>
  async <Data>(method: 'GET' | 'POST', path: string, body?: unknown) => {
    const { status, data } = await send({ method, path, body, auth: true, mutation: false });
    const envelope = (typeof data === 'object' ? data : null) as Envelope | null;
    if (status !== 200 || envelope?.code) {
      throw new Error(envelope?.error?.message || `Qan API ${status} on ${path}`);
    }
    readAmounts(envelope?.data);
    return envelope?.data as Data;
  };

const accountPath = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}`;

export async function readBills(
  request: QanRequest,
  accountId: string,
  span: TimePeriod & { granularity: Granularity },
  toCurrency: string,
  groupBy = 'service',
): Promise<ABill[]> {
  const { start, end, granularity } = span;
  const { includes } = withVtagActivation({ groupBy, includes: { dimensions: [] } });
  const answer = await request<{ dataPlane?: { bills?: List<ABill> } } | null>(
    'POST',
    `${accountPath(accountId)}/bills`,
    {
      granularity,
      groupBy,
      timePeriod: { start, end },
      includes: { ...includes, tag: null },
      toCurrency,
      skipRows: true,
    },
  );
  return answer?.dataPlane?.bills ?? [];
}

/** What a brief needs of resources: only what costs anything. */
export function resourceRows(side: 'curr' | 'prev', summaries: readonly ResourceBillSummary[]): OverviewResourceRow[] {
  return summaries.flatMap(summary =>
    (summary.chargeItems ?? []).flatMap((item): OverviewResourceRow[] => {
      const pay = item.bill?.payment?.curr?.total ?? 0;
      const inv = item.bill?.invoice?.curr?.total ?? 0;
      if (pay === 0 && inv === 0) return [];
      const { resourceId, alias, serviceCode, serviceName, regionCode, regionName } = summary;
      return [
        {
          side,
          resourceId,
          ...(alias && alias !== resourceId && { alias }),
          service: serviceCode || serviceName || '',
          serviceName: serviceName || serviceCode || '',
          region: regionName || regionCode || '',
          chargeItem: item.name || item.code || '',
          pay,
          inv,
          usage: (item.usageSum ?? [])
            .filter(({ curr }) => curr)
            .map(({ unit, curr }) => ({ unit: unit ?? '', qty: curr })),
        },
      ];
    }),
  );
}

interface SummaryAnswer {
  summaries?: List<ResourceBillSummary>;
  total?: unknown;
}

/** Every resource of one bucket, page by page. */
export async function readResources(
  request: QanRequest,
  accountId: string,
  side: 'curr' | 'prev',
  [timestamp, granularity]: readonly [string, Granularity],
  toCurrency: string,
  rows: OverviewResourceRow[],
  includes: Partial<BillIncludes> = {},
): Promise<void> {
  for (let page = 1; ; page++) {
    const answer = await request<SummaryAnswer | null>('POST', `${accountPath(accountId)}/list-resource-bill-summary`, {
      timestamp,
      granularity,
      includes,
      scope: { paginator: { page, pageSize: RES_PAGE }, sort: { column: 'payment', desc: true } },
      toCurrency,
    });
    const summaries = answer?.summaries ?? [];
    for (const row of resourceRows(side, summaries)) rows.push(row);
    const total = typeof answer?.total === 'number' ? answer.total : 0;
    if (summaries.length === 0 || page * RES_PAGE >= total) return;
  }
}

/** The dearest resources of a span, and how many there are. */
export async function readRangeResources(
  request: QanRequest,
  accountId: string,
  timePeriod: TimePeriod,
  toCurrency: string,
  includes: Partial<BillIncludes>,
): Promise<{ rows: OverviewResourceRow[]; count: number }> {
  const answer = await request<SummaryAnswer | null>(
    'POST',
    `${accountPath(accountId)}/list-resource-bill-range-summary`,
    { timePeriod, includes, toCurrency, limit: RANGE_LIMIT },
  );
  if (!Array.isArray(answer?.summaries) || typeof answer.total !== 'number' || !Number.isFinite(answer.total)) {
    throw new Error('Invalid range resource summary');
  }
  return { rows: resourceRows('curr', answer.summaries), count: answer.total };
}

/** The flagged days of whole months. Null: the engine couldn't say. */
export async function readAnomalies(
  request: QanRequest,
  accountId: string,
  months: TimePeriod,
  toCurrency: string,
): Promise<OverviewAnomaly[] | null> {
  try {
    const answer = await request<{ dataPlane?: AnomalyAnswer }>('POST', `${accountPath(accountId)}/bills/anomaly`, {
      granularity: 'daily',
      groupBy: 'total',
      timePeriod: months,
      includes: { dimensions: [], tag: null },
      toCurrency,
    });
    return (answer.dataPlane?.anomalies ?? []).flatMap(({ timestamp, anomaly }) =>
      (['onDemand', 'subscription'] as const).flatMap((chargeType): OverviewAnomaly[] => {
        const range = anomaly?.payment?.[chargeType]?.range;
        if (!range?.isAnomaly) return [];
        const { curr, expected, upper, lower } = range;
        const excess = curr > upper ? curr - upper : curr < lower ? curr - lower : 0;
        return [{ ts: timestamp, chargeType, curr, expected, excess }];
      }),
    );
  } catch {
    return null;
  }
}

export interface SyncMark {
  /** When the bills were last synced; empty when that isn't known. */
  at: string;
  running: boolean;
}

export async function latestSync(request: QanRequest, accountId: string): Promise<SyncMark> {
  try {
    const answer = await request<{ latestBillsJob?: { state?: string; updatedAt?: string } | null } | null>(
      'GET',
      pathTo`/v1/qan/job/account-state?accountId=${accountId}`,
    );
    const { state = '', updatedAt = '' } = answer?.latestBillsJob ?? {};
    return { at: updatedAt, running: /run|pend|queue|creat|start/i.test(state) };
  } catch {
    return { at: '', running: false };
  }
}
