import { byTimestamp } from '#common/byTimestamp.ts';
import type { Granularity, List } from '#common/billRecords.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import type { ApiEnvelope } from './apiRequest.ts';

// The engine keeps the costs of clusters by days and by calendar months, and answers one kind at a time: a span that is
// shown by months is put together from both.

interface SpanRequest {
  /** In place of a span. */
  month?: string;
  granularity?: Granularity;
  from?: string;
  to?: string;
}

interface Dated {
  timestamp: string;
}

const monthOf = ({ timestamp }: Dated) => timestamp.slice(0, 7);

function spanOf({ granularity, from, to }: SpanRequest) {
  return granularity === 'monthly' && from && to ? segments(from, to) : null;
}

/** The rows of a partial month stay one for each day, but carry their month: views add up what they group. */
export async function k8sBillsOfSpan<Bill extends Dated & { granularity: Granularity }>(
  req: SpanRequest,
  send: (part: object) => Promise<ApiEnvelope<{ bills?: List<Bill> }>>,
): Promise<ApiEnvelope<{ bills?: List<Bill> }>> {
  const span = spanOf(req);
  if (!span) return send(req);
  const { granularity: _, from: _from, to: _to, ...rest } = req;
  const parts = span.flatMap<object>(({ granularity, start, end }) =>
    granularity === 'daily'
      ? [{ ...rest, granularity, from: start, to: end }]
      : bucketsOf({ start, end }, granularity).map(month => ({ ...rest, month })),
  );
  const answers = await Promise.all(parts.map(send));
  const bills = answers
    .flatMap(answer => answer.data?.bills ?? [])
    .map((bill): Bill => ({ ...bill, granularity: 'monthly', timestamp: monthOf(bill) }));
  return { ...answers[0], data: { ...answers[0]?.data, bills } };
}

/**
 * A trend by months. A month is the sum of its days; the engine's own figure of the month is only used when its first days
 * are no longer kept. Points of the same key become one, with the sums of `fields`, whose zeros an engine may leave out.
 */
export async function monthlyTrend<Field extends string, Point extends Dated & Record<Field, number>>(
  req: SpanRequest,
  send: (part: object) => Promise<ApiEnvelope<{ trend?: List<Point> }>>,
  keyOf: (point: Point) => string,
  fields: readonly Field[],
): Promise<ApiEnvelope<{ trend?: List<Point> }>> {
  const zeros = Object.fromEntries(fields.map(field => [field, 0]));
  const pointsOf = ({ data }: Awaited<ReturnType<typeof send>>) =>
    (data?.trend ?? []).map((point): Point => ({ ...zeros, ...point }));
  const span = spanOf(req);
  if (!span) {
    const answer = await send(req);
    return { ...answer, data: { ...answer.data, trend: pointsOf(answer) } };
  }
  const wholeMonths = span.filter(({ granularity }) => granularity === 'monthly');
  const [daily, ...monthly] = await Promise.all([
    send({ ...req, granularity: 'daily' }),
    ...wholeMonths.map(({ start, end }) => send({ ...req, from: start, to: end })),
  ]);
  const days = pointsOf(daily);
  const ownFigures = monthly.flatMap(pointsOf);
  const begun = new Set(days.filter(({ timestamp }) => timestamp.slice(8, 10) === '01').map(monthOf));
  const replaced = new Set(ownFigures.map(monthOf)).difference(begun);
  const points = [
    ...days
      .map((point): Point => ({ ...point, timestamp: monthOf(point) }))
      .filter(day => !replaced.has(day.timestamp)),
    ...ownFigures.filter(month => replaced.has(month.timestamp)),
  ];

  const sums = new Map<string, Point>();
  for (const point of points) {
    const key = keyOf(point);
    const sum: Record<Field, number> | undefined = sums.get(key);
    if (sum) for (const field of fields) sum[field] += point[field];
    else sums.set(key, { ...point });
  }
  const trend = [...sums.values()].toSorted(byTimestamp);
  return { ...daily, data: { ...daily.data, trend } };
}
