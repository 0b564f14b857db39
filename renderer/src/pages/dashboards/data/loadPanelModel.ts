import { buildBillIncludes } from '#common/billFilters.ts';
import type { Granularity, PBill, UBill } from '#common/billRecords.ts';
import { homeAccounts, LATEST_BILLS, monthlyOnlyAccounts } from '#common/estimates.ts';
import { followsPart } from '#common/hadBill.ts';
import { currencyOf } from '#common/money.ts';
import { addDays, today } from '#common/period.ts';
import { listPBillsSpan, listUBillsSpan, listUsageV1Span, listABillsSpan } from '#page/api/billSpans.ts';
import { readShared } from '#page/api/queryClient.ts';
import type { BriefAccount, BriefDay } from '#page/billParts/aggregate/BriefAccount.ts';
import { briefAccounts } from '#page/billParts/aggregate/briefAccounts.ts';
import { inWholeMonths, isCutMonth, touchedMonthsOf, wholeMonthsOf } from '../dashboardPeriod.ts';
import { filtersInForce, isOfMoney, isOfOneService, type PanelDataSource } from '../panelDataSource.ts';
import { accountShares, allAccountsShares, billModel, inOrder, isUndivided, organisationShares } from './billModel.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';
import { chargeItemCost, chargeItemUsage, type ServiceUsage, type UsageItem, usageItems } from './usageModel.ts';

/**
 * Panels of the same bill share one read, also with those of a page that was just left. What is changed or synced marks it
 * as old, and it is read anew.
 */
const shared = <Answer>(asked: readonly unknown[], read: () => Promise<Answer>): Promise<Answer> =>
  readShared({ queryKey: ['bills', 'panel', ...asked], queryFn: read, staleTime: 20_000 });

/** By days, the current month would lack accounts that are billed by the month, while the months before it have them. */
const withWholeMonth = (asked: PanelRange) => (asked.granularity === 'monthly' ? inWholeMonths(asked) : asked);

/** Reads what a panel shows; its data source must be complete. */
export async function loadPanelModel(source: PanelDataSource, asked: PanelRange): Promise<PanelChartModel> {
  const range = withWholeMonth(asked);
  const { type, groupBy, metric, serviceName = '', chargeItemName } = source;
  const isTotal = isUndivided(groupBy);
  const { toCurrency } = range;
  switch (type) {
    case 'pBills': {
      const { bills, granularity } = await byDayOrMonth(range, span => allAccountsBills(groupBy, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      const model = billModel(bills, metric, currency, isTotal ? undefined : bill => allAccountsShares(bill, groupBy));
      return { ...model, granularity };
    }
    case 'dBills': {
      const { bills, granularity } = await byDayOrMonth(range, span => organisationBills(source, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      const model = billModel(bills, metric, currency, isTotal ? undefined : bill => organisationShares(bill, groupBy));
      return { ...model, granularity };
    }
    case 'vIzoze': {
      const { bills } = await byDayOrMonth(range, span => accountBills(source, span));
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

/** The bills of a range. If no day has one, everything is billed by the month, and its whole months are the bills. */
async function byDayOrMonth<Bill extends { noData?: boolean }>(
  range: PanelRange,
  list: (range: PanelRange) => Promise<Bill[]>,
): Promise<{ bills: Bill[]; granularity: Granularity }> {
  const bills = await list(range);
  const months = wholeMonthsOf(range);
  return months && bills.every(({ noData }) => noData)
    ? { bills: await list(months), granularity: 'monthly' }
    : { bills, granularity: range.granularity };
}

/** What a panel of several accounts lacks of those that are billed by the month alone. */
interface MonthlyOnly {
  /** What they cost in whole months, which no day shows. */
  leftOut: number;
  /** What they cost in months that the range cuts is missing, too. */
  isCut: boolean;
}

/** Reads what a panel lacks that shows a range by its granularity. */
export async function loadMonthlyOnly(source: PanelDataSource, range: PanelRange): Promise<MonthlyOnly> {
  const touched = touchedMonthsOf(range);
  if (!touched) return { leftOut: 0, isCut: false };
  const months = await accountsByTime(source, touched);
  const within = (isCut: boolean) =>
    monthlyOnlyAccounts(
      months.filter(({ timestamp }) => isCutMonth(timestamp, range) === isCut).flatMap(({ accounts }) => accounts),
    );
  return {
    leftOut: range.granularity === 'daily' ? within(false).reduce((sum, { amount }) => sum + amount, 0) : 0,
    isCut: within(true).length > 0,
  };
}

/**
 * The bills that a panel's accounts have in each month of its range, or in the part of it that the range holds. Whether a
 * service's are there is told by those of its whole account.
 */
export async function loadAccountBills(source: PanelDataSource, range: PanelRange): Promise<BriefAccount[]> {
  const whole = { groupBy: 'total', filterDimensions: [], filterTags: undefined };
  const asked = isOfOneService(source.type) ? { ...source, ...whole } : source;
  const months = await accountsByTime(asked, { ...inWholeMonths(range), granularity: 'monthly' });
  return months.flatMap(({ timestamp, accounts }) => accounts.map(account => ({ ...account, timestamp })));
}

/** The bills of an organisation's panel, which tell what of its accounts isn't shared. */
export const loadAllocated = async (source: PanelDataSource, range: PanelRange): Promise<UBill[]> =>
  source.type === 'dBills' ? organisationBills(source, { ...inWholeMonths(range), granularity: 'monthly' }) : [];

/**
 * The last days of an organisation that others share, if a range ends there: the user can't ask for the bills of its accounts.
 */
export async function loadSharedDays(source: PanelDataSource, range: PanelRange): Promise<BriefDay[]> {
  const from = addDays(today(), -LATEST_BILLS);
  if (source.type !== 'dBills' || !source.rbacAccessId || range.to < from) return [];
  return accountsByTime(source, { ...range, granularity: 'daily', from });
}

async function accountsByTime(source: PanelDataSource, range: PanelRange): Promise<BriefDay[]> {
  const { type } = source;
  // What was used is billed also where credits pay for it.
  const metric = isOfMoney(type) ? (source.metric ?? 'payment') : 'invoice';
  if (type === 'dBills') {
    const bills = await organisationBills(source, range);
    return bills.map(bill => ({ timestamp: bill.timestamp, accounts: briefAccounts(bill, metric) }));
  }
  const bills =
    type === 'pBills'
      ? await allAccountsBills('total', range)
      : (await accountBills(source, range)).map(bill => ({ timestamp: bill.timestamp, vIzoze: [bill] }));
  return bills.map(bill => ({ timestamp: bill.timestamp, accounts: homeAccounts(bill, metric) }));
}

function accountBills(source: PanelDataSource, { granularity, from, to, toCurrency }: PanelRange) {
  const { accountId, rbacAccessId, groupBy } = source;
  const { filterDimensions, filterTags } = filtersInForce(source);
  const includes = buildBillIncludes(filterDimensions, filterTags);
  const request = { groupBy: groupBy || 'total', includes, toCurrency };
  return shared(['abill', accountId, request, from, to, rbacAccessId, granularity], () =>
    listABillsSpan(accountId, request, from, to, rbacAccessId, granularity),
  );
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
export async function serviceUsage(source: PanelDataSource, asked: PanelRange): Promise<ServiceUsage> {
  const range = withWholeMonth(asked);
  const { accountId, rbacAccessId, serviceName = '' } = source;
  const { filterDimensions, filterTags } = filtersInForce(source);
  const { granularity, from, to, toCurrency } = range;
  const service = { key: 'service', values: [serviceName] };
  const request = {
    includes: buildBillIncludes([service, ...filterDimensions], filterTags),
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

/** How much of each charge item of a service was used, and which months follow one of which only a part is known. */
export async function loadUsageItems(source: PanelDataSource, asked: PanelRange): Promise<UsageItem[]> {
  const usage = await serviceUsage(source, asked);
  const items = usageItems(usage, source.serviceName ?? '');
  if (usage.range.granularity === 'daily') return items;
  const bills = await loadAccountBills(source, usage.range);
  const first = new Set(bills.filter(followsPart).map(({ timestamp }) => timestamp));
  return items.map(item => ({
    ...item,
    rows: item.rows.map(row => ({ ...row, isFirst: first.has(row.timestamp) })),
  }));
}
