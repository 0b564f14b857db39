/*
 * Reads bills, resources, anomalies and the sync state of an account from the engine and reduces
 * them to what a brief needs. `qanRequest` turns a transport into a function that opens the
 * engine's envelope and throws on failure; the readers receive such a function, so a test can hand
 * in its own. Failed reads of bills and resources reach the caller, while those of anomalies and
 * sync state become null or an empty mark.
 */
import type {
  ABill,
  AnomalyAnswer,
  BillIncludes,
  Granularity,
  List,
  ResourceBillSummary,
  TimePeriod,
} from '#common/billRecords.ts';
import type { ResourceRangeSummaryQuery } from '#common/billRequests.ts';
import { pathTo } from '#common/pathTo.ts';
import type { OverviewAnomaly, OverviewResourceRow } from '#common/overview/overviewRecords.ts';
import { readAmounts } from '#common/readAmounts.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';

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
    // Marked as no mutation even for POST, which the readers here use to send a query in the body.
    const { status, data } = await send({ method, path, body, auth: true, mutation: false });
    const envelope = (typeof data === 'object' ? data : null) as Envelope | null;
    // Two kinds of failure: a status other than 200, and a 200 whose envelope carries a code other
    // than zero. A missing code counts as success. The engine's message is preferred; the status
    // and path stand in where it is absent or empty.
    if (status !== 200 || envelope?.code) {
      throw new Error(envelope?.error?.message || `Qan API ${status} on ${path}`);
    }
    readAmounts(envelope?.data);
    return envelope?.data as Data;
  };

const accountPath = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}`;

/**
 * Passing undefined for `groupBy` means by service, which `fetchOverviewRaw` relies on for its
 * main read.
 */
export async function readBills(
  request: QanRequest,
  accountId: string,
  span: TimePeriod & { granularity: Granularity },
  toCurrency: string,
  groupBy = 'service',
): Promise<ABill[]> {
  const { start, end, granularity } = span;
  // Starts from empty dimensions and takes back the includes alone; the grouping is sent as it
  // came in.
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
  // Makes one row for each charge item that costs something, not for each resource: a resource
  // with two such items gives two rows.
  return summaries.flatMap(summary =>
    (summary.chargeItems ?? []).flatMap((item): OverviewResourceRow[] => {
      const pay = item.bill?.payment?.curr?.total ?? 0;
      const inv = item.bill?.invoice?.curr?.total ?? 0;
      // Both amounts must be zero to drop an item. One paid with 0 but invoiced at 3 stays, and so
      // does a negative amount such as a credit.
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

/**
 * `total` is unknown because `readRangeResources` checks it before use.
 */
interface SummaryAnswer {
  summaries?: List<ResourceBillSummary>;
  total?: unknown;
}

/** The dearest resources of a span, and how many there are. */
export async function readRangeResources(
  request: QanRequest,
  accountId: string,
  side: 'curr' | 'prev',
  query: Omit<ResourceRangeSummaryQuery, 'includes'> & { includes: Partial<BillIncludes> },
): Promise<{ rows: OverviewResourceRow[]; count: number }> {
  const path = `${accountPath(accountId)}/list-resource-bill-range-summary`;
  const answer = await request<SummaryAnswer | null>('POST', path, query);
  // A malformed answer throws here, since reading it as an empty list would look like an account
  // without costs.
  if (!Array.isArray(answer?.summaries) || typeof answer.total !== 'number' || !Number.isFinite(answer.total)) {
    throw new Error('Invalid range resource summary');
  }
  // `count` is the engine's total and not the number of rows, which depends on the limit in the
  // query and on the charge items.
  return { rows: resourceRows(side, answer.summaries), count: answer.total };
}

/** The flagged days of whole months. Null: the engine couldn't say. */
export async function readAnomalies(
  request: QanRequest,
  accountId: string,
  months: TimePeriod,
  toCurrency: string,
): Promise<OverviewAnomaly[] | null> {
  try {
    // The `try` also covers an answer of null: reading `dataPlane` from it throws and ends as null
    // below.
    const answer = await request<{ dataPlane?: AnomalyAnswer }>('POST', `${accountPath(accountId)}/bills/anomaly`, {
      granularity: 'daily',
      groupBy: 'total',
      timePeriod: months,
      includes: { dimensions: [], tag: null },
      toCurrency,
    });
    // Looks at both charge types of a day, so a day flagged in both gives two entries.
    return (answer.dataPlane?.anomalies ?? []).flatMap(({ timestamp, anomaly }) =>
      (['onDemand', 'subscription'] as const).flatMap((chargeType): OverviewAnomaly[] => {
        const range = anomaly?.payment?.[chargeType]?.range;
        if (!range?.isAnomaly) return [];
        const { curr, expected, upper, lower } = range;
        // The excess is signed and counts from the edge of the expected band, not from the
        // expected value. With a band of 40 to 120, 150 gives 30 and 25 gives -15; a flagged
        // amount inside the band gives 0.
        const excess = curr > upper ? curr - upper : curr < lower ? curr - lower : 0;
        return [{ ts: timestamp, chargeType, curr, expected, excess }];
      }),
    );
  } catch {
    // Not an empty list, which would say that nothing was flagged.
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
    // Without a job both values are empty, which gives an unknown time and not running.
    const { state = '', updatedAt = '' } = answer?.latestBillsJob ?? {};
    // Matches parts of words in either case, so `Pending` and `QUEUED` count as running and
    // `SUCCEEDED` doesn't.
    return { at: updatedAt, running: /run|pend|queue|creat|start/i.test(state) };
  } catch {
    return { at: '', running: false };
  }
}
