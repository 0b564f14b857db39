import type { ResourceBillSummary, TimePeriod } from '#common/billRecords.ts';
import { LATEST_BILLS, supportsDailyCostData } from '#common/estimates.ts';
import { addDays, isWholeMonths, monthEnd, previousOf, sameDayBefore, today } from '#common/period.ts';
import { tellingMetric } from '#common/tellingMetric.ts';

/** So many of the dearest are compared: which have moved most isn't known before. */
export const MOST_COMPARED = 200;

/** In so many days there is a bill of all that is paid by the month. */
const LATELY = 31 + LATEST_BILLS;

export const keyOf = ({ mrn, resourceId }: ResourceBillSummary) => mrn || resourceId;
const wasBilledBefore = ({ payment, invoice }: ResourceBillSummary) => !!(payment?.prev?.total || invoice?.prev?.total);
const isBilled = ({ payment, invoice }: ResourceBillSummary) => !!(payment?.curr?.total || invoice?.curr?.total);
const hasMoved = ({ payment, invoice }: ResourceBillSummary, sign: 1 | -1) =>
  [payment, invoice].some(amounts => sign * ((amounts?.curr?.total ?? 0) - (amounts?.prev?.total ?? 0)) > 0);
const hasSubscription = ({ payment, invoice }: ResourceBillSummary) =>
  !!(payment?.curr?.subscription || invoice?.curr?.subscription);
/** So long many servers rest over holidays. */
const LONGEST_REST = 14;
/** A refund that is over is no fall. */
const hasCost = ({ payment, invoice }: ResourceBillSummary) =>
  Math.max(payment?.curr?.total ?? 0, invoice?.curr?.total ?? 0) > 0;

/**
 * What a period is compared with. A month, quarter or year so far is beside the same part of the one before: beside as many days up
 * to its end, what is paid on the first would seem to be new, or to have risen.
 */
export function daysBefore({ start, end }: TimePeriod): TimePeriod {
  const months = { kind: 'range', start, end: monthEnd(end) } as const;
  return start.endsWith('-01') && !isWholeMonths(start, end)
    ? { start: previousOf(months).start, end: sameDayBefore(months, end) }
    : previousOf({ kind: 'range', start, end });
}

interface Asked {
  timePeriod: TimePeriod;
  /** The days that it is compared with, if it can be. */
  before: TimePeriod | undefined;
  filters: readonly { key: string; values: string[] }[];
  /** Whether the account has bills of the last days: without them, all would seem to have ended. */
  isBilledNow: () => Promise<boolean>;
  /** The resources that pass the question's filters; `asked` may name others. */
  list: (asked: object) => Promise<ResourceBillSummary[]>;
}

/**
 * What the amounts of two times don't tell: which of the `found` resources have ended, which only seem to be new or
 * dearer, and what is `gone`. The amounts are right without it.
 */
export async function readChanges(
  found: readonly ResourceBillSummary[],
  { timePeriod, before, filters, isBilledNow, list }: Asked,
) {
  /** Which of these there were in other days, also if they cost nothing then, as what a savings plan covers. */
  const presentIn = async (days: TimePeriod, resources: readonly ResourceBillSummary[]) => {
    const values = resources.flatMap(({ mrn }) => mrn || []);
    // What was tagged since, or has another tag now, was there as well, and still is.
    const untagged = filters.filter(({ key }) => !/^v?tag::/.test(key));
    const includes = { dimensions: [...untagged, { key: 'mrn', values }], tag: null };
    const known = values.length > 0 ? await list({ timePeriod: days, limit: values.length, includes }) : [];
    return new Set(known.filter(each => isBilled(each) || each.price?.total).map(keyOf));
  };
  /** The engine lists only what is billed in the period, yet nothing falls more than what has ended. */
  const readGone = async (compared: TimePeriod) => {
    const listedKeys = new Set(found.map(keyOf));
    const earlier = await list({
      timePeriod: compared,
      limit: MOST_COMPARED,
      sortBy: tellingMetric(found, 'payment'),
    });
    const missing = earlier.filter(each => each.mrn && hasCost(each) && !listedKeys.has(keyOf(each)));
    // What is paid by the month may only be due later.
    const month = { start: addDays(timePeriod.end, -30), end: timePeriod.end };
    const paidByMonth = month.start < timePeriod.start ? missing.filter(hasSubscription) : [];
    const present = await Promise.all([presentIn(timePeriod, missing), presentIn(month, paidByMonth)]);
    return missing.filter(each => !present.some(keys => keys.has(keyOf(each))));
  };
  /** Those that have risen, or fallen. Accounts that are billed by the month tell of no days. */
  const moved = (sign: 1 | -1) =>
    found.filter(
      each => each.mrn && wasBilledBefore(each) && hasMoved(each, sign) && supportsDailyCostData(each.accountType),
    );
  /** What began within the days before was paid for a part of them alone. */
  const readBegunWithin = async ({ start }: TimePeriod) => {
    const risen = moved(1);
    const older = await presentIn({ start: addDays(start, -LATELY), end: start }, risen);
    return new Set(risen.map(keyOf)).difference(older);
  };
  const lately = { start: addDays(today(), -LATELY), end: today() };
  const isStillBilled = found.length > 0 && (before || timePeriod.start < lately.start) ? await isBilledNow() : false;
  // Some time after the period also what ended in its last days has been without a bill for long enough.
  const endedSince = addDays(isStillBilled ? today() : timePeriod.end, 1 - LONGEST_REST);
  /** What ended within the period was paid for a part of it. By the last week before, nothing that is paid once a month seems so. */
  const readEndedWithin = async ({ start, end }: TimePeriod) => {
    const fallen = moved(-1);
    const lastWeek = { start: addDays(end, -6), end };
    const [atEndBefore, ...present] = await Promise.all([
      // Of a week or less they are known to have been there.
      start >= lastWeek.start ? new Set(fallen.map(keyOf)) : presentIn(lastWeek, fallen),
      presentIn(
        { start: endedSince, end: today() },
        fallen.filter(each => !hasSubscription(each)),
      ),
      // What is paid by the month has no bill in some of these days.
      presentIn({ start: addDays(timePeriod.end, 1 - LONGEST_REST), end: today() }, fallen.filter(hasSubscription)),
    ]);
    return present.reduce((ended, keys) => ended.difference(keys), atEndBefore);
  };
  const none = () => new Set<string>();
  const mayHaveEnded = isStillBilled && timePeriod.start < lately.start ? found : [];
  const seemNew = before ? found.filter(resource => isBilled(resource) && !wasBilledBefore(resource)) : [];
  const [present, known, begun, gone, begunWithin, endedWithin] = await Promise.all([
    presentIn(lately, mayHaveEnded).catch(none),
    // What is paid by the month wasn't in every week before. What has begun since is new beside that.
    before ? presentIn({ start: addDays(before.end, -LATELY), end: before.end }, seemNew).catch(none) : none(),
    // Between the same days of two months lie others.
    before && addDays(before.end, 1) < timePeriod.start
      ? presentIn({ start: addDays(before.end, 1), end: addDays(timePeriod.start, -1) }, seemNew).catch(none)
      : none(),
    before ? readGone(before).catch(() => []) : [],
    before ? readBegunWithin(before).catch(none) : none(),
    before ? readEndedWithin(before).catch(none) : none(),
  ]);
  return {
    gone,
    wasThere: (key: string) => known.has(key),
    marksOf: (resource: ResourceBillSummary) => {
      const key = keyOf(resource);
      return {
        // Without any, the account's own bills have stopped.
        ...(resource.mrn && present.size > 0 && !present.has(resource.mrn) && { notBilledSince: lately.start }),
        ...(known.has(key) ? { notNew: true } : begun.has(key) && { begunBefore: timePeriod.start }),
        ...(endedWithin.has(key) && { notBilledSince: endedSince }),
        ...(begunWithin.has(key) && { begunAfter: before!.start }),
      };
    },
  };
}
