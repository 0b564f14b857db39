import type { PBill, UBill } from '#common/billRecords.ts';
import { homeAccounts, monthlyOnlyAccounts } from '#common/estimates.ts';
import { currencyOf } from '#common/money.ts';
import { listPBillsSpan, listUBillsSpan, listUsageV1Span, listABillsSpan } from '#page/api/billSpans.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { inWholeMonths, isCutMonth, touchedMonthsOf, wholeMonthsOf } from '../dashboardPeriod.ts';
import { filtersInForce, type PanelDataSource } from '../panelDataSource.ts';
import { accountShares, allAccountsShares, billModel, inOrder, isUndivided, organisationShares } from './billModel.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';
import { chargeItemCost, chargeItemUsage, type ServiceUsage } from './usageModel.ts';

/**
 * Panels of the same bill share one read, also with those of a page that was just left. What is changed or synced marks it
 * as old, and it is read anew.
 */
const shared = <Answer>(asked: readonly unknown[], read: () => Promise<Answer>): Promise<Answer> =>
  queryClient.query({ queryKey: ['bills', 'panel', ...asked], queryFn: read, staleTime: 20_000 });

/** Reads what a panel shows; its data source must be complete. */
export async function loadPanelModel(source: PanelDataSource, asked: PanelRange): Promise<PanelChartModel> {
  // By days, the current month would lack accounts that are billed by the month, while the months before it have them.
  const range = asked.granularity === 'monthly' ? inWholeMonths(asked) : asked;
  const { type, groupBy, metric, serviceName = '', chargeItemName } = source;
  const isTotal = isUndivided(groupBy);
  const { toCurrency } = range;
  switch (type) {
    case 'pBills': {
      const { bills, ...read } = await byDayAndMonth(range, span => allAccountsBills(groupBy, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      const model = billModel(bills, metric, currency, isTotal ? undefined : bill => allAccountsShares(bill, groupBy));
      return { ...model, ...monthlyOnly(read, bill => homeAccounts(bill, metric ?? 'payment')) };
    }
    case 'dBills': {
      const { bills, ...read } = await byDayAndMonth(range, span => organisationBills(source, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      const model = billModel(bills, metric, currency, isTotal ? undefined : bill => organisationShares(bill, groupBy));
      const accountsOf = ({ billByAccount }: UBill) =>
        (billByAccount ?? []).map(({ accountId: id, accountName: name, accountType: type, ...bill }) => ({
          id,
          name,
          type,
          payment: bill[metric ?? 'payment'],
        }));
      return { ...model, ...monthlyOnly(read, accountsOf) };
    }
    case 'vIzoze': {
      const { accountId, rbacAccessId, filterDimensions, filterTags } = source;
      const request = {
        groupBy: groupBy || 'total',
        includes: { dimensions: filterDimensions ?? [], ...(filterTags && { tag: filterTags }) },
        toCurrency,
      };
      const list = ({ from, to, granularity }: PanelRange) =>
        shared(['abill', accountId, request, from, to, rbacAccessId, granularity], () =>
          listABillsSpan(accountId, request, from, to, rbacAccessId, granularity),
        );
      const days = await list(range);
      const months = wholeMonthsOf(range);
      const bills = months && days.every(({ noData }) => noData) ? await list(months) : days;
      const currency = currencyOf(...inOrder(bills).toReversed(), { currency: toCurrency });
      return billModel(bills, metric, currency, isTotal ? undefined : accountShares);
    }
    case 'chargeItemUsage':
      return chargeItemUsage(await serviceUsage(source, range), serviceName, chargeItemName);
    case 'chargeItemBills':
    case 'chargeItemUsageGroup':
      return chargeItemCost(await serviceUsage(source, range), metric);
  }
}

interface Months<Bill> {
  /** Those that the range has as a whole, where it is shown by days. Null if they can't be read. */
  months: Bill[] | null;
  /** Those that it cuts. */
  cutMonths: Bill[];
}

/**
 * The bills of a range and those of its months, which include accounts that are billed by the month. If no day has a bill,
 * everything is billed by the month, and the whole months are the bills.
 */
async function byDayAndMonth<Bill extends { timestamp: string; noData?: boolean }>(
  range: PanelRange,
  list: (range: PanelRange) => Promise<Bill[]>,
): Promise<{ bills: Bill[] } & Months<Bill>> {
  const touched = touchedMonthsOf(range);
  if (!touched) return { bills: await list(range), months: [], cutMonths: [] };
  const [days, months] = await Promise.allSettled([list(range), list(touched)]);
  if (days.status === 'rejected') throw days.reason;
  const whole = wholeMonthsOf(range);
  const isShownByDay = !whole || days.value.some(({ noData }) => !noData);
  if (months.status === 'rejected') {
    if (isShownByDay) return { bills: days.value, months: null, cutMonths: [] };
    throw months.reason;
  }
  const cutMonths = months.value.filter(({ timestamp }) => isCutMonth(timestamp, range));
  const wholeMonths = whole ? months.value.filter(month => !cutMonths.includes(month)) : [];
  return isShownByDay
    ? { bills: days.value, months: wholeMonths, cutMonths }
    : { bills: wholeMonths, months: [], cutMonths };
}

/** What is missing of accounts that are billed by the month alone. */
function monthlyOnly<Bill>(
  { months, cutMonths }: Months<Bill>,
  accountsOf: (bill: Bill) => Parameters<typeof monthlyOnlyAccounts>[0],
): Pick<PanelChartModel, 'leftOut' | 'isCut'> {
  const within = (bills: readonly Bill[]) => monthlyOnlyAccounts(bills.flatMap(accountsOf));
  return {
    leftOut: months && within(months).reduce((sum, { amount }) => sum + amount, 0),
    isCut: within(cutMonths).length > 0,
  };
}

/**
 * Every bill has the amounts of accounts and providers, so the request is chosen that other panels make as well:
 * undivided day by day, and by service for whole months, as rings need it.
 */
function allAccountsBills(groupBy: string | undefined, { granularity, from, to, toCurrency }: PanelRange) {
  const isAnyBill = !groupBy || ['total', 'account', 'provider'].includes(groupBy);
  const asked = isAnyBill ? (granularity === 'monthly' ? 'service' : 'total') : groupBy;
  const request = {
    groupBy: asked,
    toCurrency,
    filters: [],
    userShareOnly: false,
    teamShareOnly: { enabled: false, teamId: '' },
  };
  return shared<PBill[]>(['pbill', request, from, to, granularity], () =>
    listPBillsSpan(request, from, to, granularity),
  );
}

function organisationBills(
  { domainId = '', rulesetId = '', rbacAccessId }: PanelDataSource,
  { granularity, from, to, toCurrency }: PanelRange,
) {
  const request = { ...(rulesetId && { rulesetId }), toCurrency };
  return shared<UBill[]>(['dbill', domainId, request, from, to, granularity, rbacAccessId], () =>
    listUBillsSpan(domainId, undefined, request, from, to, granularity, rbacAccessId),
  );
}

/** What a service's charge items cost and how much of them was used; by month where nothing is billed by day. */
export async function serviceUsage(source: PanelDataSource, range: PanelRange): Promise<ServiceUsage> {
  const { accountId, rbacAccessId, serviceName = '' } = source;
  const { filterDimensions, filterTags } = filtersInForce(source);
  const { granularity, from, to, toCurrency } = range;
  const service = { key: 'service', values: [serviceName] };
  const request = {
    includes: { dimensions: [service, ...filterDimensions], ...(filterTags && { tag: filterTags }) },
    ...(toCurrency && { toCurrency }),
    isResource: false,
  };
  const usage = await shared(['usage', accountId, request, from, to, granularity, rbacAccessId], () =>
    listUsageV1Span(accountId, request, from, to, granularity, rbacAccessId),
  );
  const months = wholeMonthsOf(range);
  const isBilledByMonth =
    usage.unposted.size > 0 && usage.records.every(({ timestamp }) => usage.unposted.has(timestamp.slice(0, 10)));
  return months && isBilledByMonth ? serviceUsage(source, months) : { range, ...usage };
}
