/*
 * Shows when an account's subscriptions were charged: as day totals over a period, and as detailed
 * entries for one day, which may lie ahead. Both exported functions go through the same loader,
 * which sums posted charges by day, converts them and hands them on with the posted range and the
 * currency. It reaches back into the month before, because day totals are set beside that month
 * and entries derive their history from it. For a day after the last posted one, entries are
 * projected from the latest known month. Dates are compared as ISO strings throughout.
 */
import type { BillIncludes, Metric, TimePeriod } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays, addMonths, lastDayOf, monthEarlier } from '../days.ts';
import type { Stored } from '../records.ts';
import { chosenItems, postedOf, type Posted } from './breakdown.ts';
import { sumCharges } from './charges.ts';
import type { Item } from './items.ts';
import { units } from './money.ts';
import { loadRates } from './rates.ts';

export type CalendarQuery = {
  timePeriod: TimePeriod;
  /**
   * Empty means the account's own currency.
   */
  toCurrency: string;
  groupBy: string;
  includes: Partial<BillIncludes>;
  narrowing: Partial<BillIncludes>;
};

/** What a subscription was charged on a day. */
type Charge = { item: Item; date: string; payment: number; invoice: number };

/**
 * The list also holds charges from before the requested period, so users of it must filter by date
 * themselves.
 */
type Charges = { posted: Posted; currency: string; list: Charge[] };

/** The charges of subscriptions from the first day of the month before the period on. */
async function subscriptionCharges(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: CalendarQuery,
): Promise<Charges | undefined> {
  const [items, rates, posted] = await Promise.all([
    chosenItems(queries, account.number, query),
    loadRates(queries, today),
    postedOf(queries, account.number, today),
  ]);
  if (!posted) return undefined;
  const subscriptions = items.filter(item => item.subscription);
  // A period from 2025-03-15 loads from 2025-02-01, early enough for the previous month's
  // counterpart of its first day.
  const start = `${addMonths(query.timePeriod.start.slice(0, 7), -1)}-01`;
  // Nothing is posted after `until`. If the whole span lies later, start passes end and sumCharges
  // returns an empty list.
  const end = query.timePeriod.end < posted.until ? query.timePeriod.end : posted.until;
  const span = { accounts: [account.number], start, end, by: 'daily' } as const;
  // Each subscription gets its own index as slot, so that a sum's slot leads back to its item
  // below.
  const sums = await sumCharges(
    queries,
    span,
    subscriptions,
    subscriptions.map((_item, index) => index),
  );
  const own = account.data.currency;
  const currency = query.toCurrency || own;
  const list = sums.map(({ bucket: date, slot, invoice, coupon }) => {
    // Each charge is converted at the rate of its own month, so the two sides of a comparison may
    // use different rates. Coupons lower the payment but not the invoice.
    const factor = rates.factor(own, currency, date.slice(0, 7));
    return {
      item: subscriptions[slot]!,
      date,
      payment: units(invoice - coupon, factor),
      invoice: units(invoice, factor),
    };
  });
  return { posted, currency, list };
}

/** The days of a period on which subscriptions were charged, beside the same dates a month earlier. */
export async function subscriptionDays(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: CalendarQuery,
) {
  const charges = await subscriptionCharges(queries, account, today, query);
  const { start, end } = query.timePeriod;
  // A period that misses the posted days entirely is `no_data`; one that overlaps them but has no
  // charges is `no_subscriptions`.
  if (!charges || start > charges.posted.until || end < charges.posted.since) {
    return { days: [], entries: [], asOf: charges?.posted.until ?? '', dataStatus: 'no_data', termsAvailable: false };
  }
  const { posted, currency, list } = charges;
  const byDate = Map.groupBy(list, ({ date }) => date);
  const days = [...byDate].flatMap(([date, charged]) => {
    // Earlier days were loaded only to be compared with.
    if (date < start) return [];
    const before = byDate.get(monthEarlier(date)) ?? [];
    // A day counts as repeated if at least one `mrn` was also charged on the earlier date,
    // whatever the amount. Previous totals are 0 both when nothing was charged and when that date
    // precedes the posted data; `previousAvailable` tells the two apart.
    return [
      {
        date,
        currency,
        payment: total(charged, 'payment'),
        invoice: total(charged, 'invoice'),
        hasSubscriptions: true,
        repeated: charged.some(charge => before.some(({ item }) => item.mrn === charge.item.mrn)),
        previousPayment: total(before, 'payment'),
        previousInvoice: total(before, 'invoice'),
        previousAvailable: monthEarlier(date) >= posted.since,
      },
    ];
  });
  // The sums come in no set order. Dates are unique here, so the comparison needs no case for
  // equals.
  days.sort((one, other) => (one.date < other.date ? -1 : 1));
  const dataStatus = days.length > 0 ? 'ready' : 'no_subscriptions';
  return { days, entries: [], asOf: posted.until, dataStatus, termsAvailable: true };
}

export type SubscriptionEntry = ReturnType<typeof entryOf>;

/** What was charged for subscriptions on one day, or what a day to come is expected to bring. */
export async function subscriptionEntries(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  date: string,
  query: Omit<CalendarQuery, 'timePeriod'>,
): Promise<SubscriptionEntry[]> {
  const charges = await subscriptionCharges(queries, account, today, {
    ...query,
    timePeriod: { start: date, end: date },
  });
  if (!charges) return [];
  const { posted, list } = charges;
  if (date <= posted.until) {
    return list.filter(charge => charge.date === date).map(charge => entryOf(charge, charges, account, date));
  }
  // The last month that is known stands for those to come.
  const known = await subscriptionCharges(queries, account, today, {
    ...query,
    timePeriod: { start: addDays(posted.until, -30), end: posted.until },
  });
  const lastDate = Number(lastDayOf(date.slice(0, 7)).slice(8));
  // With data until 2025-06-15, the strict comparison keeps 16 May to 15 June, so that no charge
  // date is projected twice over. Days missing from a shorter month move to its last: a charge of
  // 31 January is expected on 28 February, since min(31, 28) is 28. Subscriptions that end before
  // the day are left out.
  const expected = known!.list.filter(
    charge =>
      charge.date > monthEarlier(posted.until) &&
      charge.item.cadence === 'month' &&
      charge.item.lastDay >= date &&
      Math.min(Number(charge.date.slice(8)), lastDate) === Number(date.slice(8)),
  );
  // History has to come from the known month's list, as the first one may be empty for a day far
  // ahead.
  return expected.map(charge => entryOf(charge, known!, account, date));
}

function entryOf(charge: Charge, { posted, currency, list }: Charges, account: Stored<'account'>, date: string) {
  const { item, payment, invoice } = charge;
  const forecast = date > posted.until;
  // For a posted day this includes the charge itself, which is why recurrence below asks for a
  // strictly earlier month.
  const history = list.filter(
    other => other.item.mrn === item.mrn && other.item.chargeCode === item.chargeCode && other.date <= date,
  );
  const month = date.slice(0, 7);
  const recurring = history.some(other => other.date.slice(0, 7) < month);
  const isCommitment = item.objectKind === 'commitment';
  // A period ends the day before the next charge: 2025-01-15 gives 2025-02-14. Capping at 28 keeps
  // the date valid in every month, so 2025-01-31 gives 2025-02-27.
  const periodEnd = addDays(`${addMonths(month, 1)}-${date.slice(8) > '28' ? '28' : date.slice(8)}`, -1);
  // Without an earlier charge, `first_seen` requires posted data reaching into the month before.
  // With data since 2025-03-10, a first charge in April qualifies, while one in March is
  // `insufficient_history`. Forecasts carry no order ids or trade times.
  return {
    id: `${account.id}/${item.id}/${date}`,
    month,
    date,
    dateBasis: 'daily_bill',
    status: forecast ? 'forecast' : 'actual',
    item: ['Refund', 'Adjustment'].includes(item.orderType) ? item.orderType : 'SubscriptionOrder',
    eventType: item.orderType === 'Adjustment' ? 'configuration_change' : '',
    recurrenceStatus: recurring
      ? 'recurring'
      : addMonths(month, -1) >= posted.since.slice(0, 7)
        ? 'first_seen'
        : 'insufficient_history',
    accountId: account.id,
    accountName: account.data.name,
    accountType: account.data.type,
    serviceCode: item.serviceCode,
    serviceName: item.serviceName,
    regionCode: item.regionCode,
    regionName: item.regionName,
    resourceId: item.resourceId,
    resourceName: item.resourceName,
    mrn: item.mrn,
    billingObjectKind: item.objectKind,
    commitmentArn: '',
    commitmentId: isCommitment ? item.resourceId : '',
    commitmentType: isCommitment ? item.chargeName : '',
    billingFrequency: 'Monthly',
    paymentOption: isCommitment ? 'No Upfront' : 'Prepaid',
    termDuration: isCommitment ? 1 : item.cadence === 'month' ? 1 : '',
    termUnit: isCommitment ? 'year' : item.cadence === 'month' ? 'month' : 'unknown',
    contractStart: isCommitment ? `${item.firstDay}T00:00:00Z` : '',
    contractEnd: isCommitment && item.lastDay < '2999' ? `${item.lastDay}T00:00:00Z` : '',
    currency,
    payment,
    invoice,
    billingDates: [date],
    orderIds: forecast ? [] : [`${date.replaceAll('-', '')}${String(item.id).padStart(6, '0')}`],
    specifications: [item.chargeCode],
    formulas: [],
    tradeTimes: forecast ? [] : [`${date}T02:15:00Z`],
    historyMonths: [...new Set(history.map(other => other.date.slice(0, 7)))].sort(),
    sourceResourceIds: [],
    servicePeriods: item.cadence === 'month' ? [{ start: `${date}T00:00:00Z`, end: `${periodEnd}T23:59:59Z` }] : [],
    history: history
      .map(other => ({
        month: other.date.slice(0, 7),
        date: other.date,
        eventType: '',
        payment: other.payment,
        invoice: other.invoice,
      }))
      .sort((one, other) => (one.date < other.date ? -1 : 1)),
    changes:
      item.orderType === 'Adjustment'
        ? [{ component: 'instance', parameter: 'spec', before: item.chargeCode, after: 'ecs.g7.large' }]
        : [],
  };
}

/**
 * Rounding to six decimals removes floating-point residue, so 0.1 + 0.2 gives 0.3. No charges give
 * 0.
 */
const total = (charges: readonly Charge[], metric: Metric) =>
  Math.round(charges.reduce((sum, charge) => sum + charge[metric], 0) * 1e6) / 1e6;
