import type {
  SubscriptionCalendarData,
  SubscriptionCalendarDay,
  SubscriptionCalendarEntry,
  SubscriptionCalendarRequest,
} from '#page/api/subscriptionCalendar.ts';
import { subscriptionCalendarSegments } from './subscriptionCalendarSegments.ts';

type Read = (request: SubscriptionCalendarRequest) => Promise<SubscriptionCalendarData>;

const inOrder = <T>(records: Map<string, T>): T[] =>
  [...records].sort(([a], [b]) => (a < b ? -1 : Number(a > b))).map(([, record]) => record);

/** A calendar of any length, read one part after the other. */
export async function readSubscriptionCalendarRange(
  request: SubscriptionCalendarRequest,
  read: Read,
): Promise<SubscriptionCalendarData> {
  if (request.mode !== 'summary') return read(request);

  const answers: SubscriptionCalendarData[] = [];
  for (const segment of subscriptionCalendarSegments(request.start, request.end)) {
    answers.push(await read({ ...request, ...segment }));
  }

  // Segments may tell of the same day or charge. The later answer holds, in the place that the key gives it.
  const days = new Map<string, SubscriptionCalendarDay>();
  const entries = new Map<string, SubscriptionCalendarEntry>();
  for (const answer of answers) {
    for (const day of answer.days ?? []) days.set(`${day.date}|${day.currency}`, day);
    for (const entry of answer.entries ?? []) entries.set(entry.id, entry);
  }
  const sorted = new Map(
    Array.from(entries.values(), entry => [[entry.month, entry.date, entry.id].join(' '), entry] as const),
  );
  const statuses = answers.map(
    ({ dataStatus, entries: own }) => dataStatus || (own?.length ? 'ready' : 'no_subscriptions'),
  );
  const empty = statuses.every(status => status === 'no_data') ? 'no_data' : 'no_subscriptions';
  const [only, ...others] = answers;
  return {
    days: inOrder(days),
    entries: inOrder(sorted),
    asOf: answers.at(-1)?.asOf ?? '',
    dataStatus: days.size || entries.size ? 'ready' : empty,
    termsAvailable: answers.some(answer => answer.termsAvailable),
    // Estimates of parts don't add up to one of the whole.
    ...(!others.length && only?.paymentEstimate !== undefined && { paymentEstimate: only.paymentEstimate }),
    ...(!others.length && only?.invoiceEstimate !== undefined && { invoiceEstimate: only.invoiceEstimate }),
  };
}
