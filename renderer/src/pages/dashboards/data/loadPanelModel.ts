import { buildBillIncludes } from '#common/billFilters.ts';
import type { PBill, UBill } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import { listPBillsSpan, listUBillsSpan, listUsageV1Span, listABillsSpan } from '#page/api/billSpans.ts';
import { readShared } from '#page/api/queryClient.ts';
import { inWholeMonths, wholeMonthsOf } from '../dashboardPeriod.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { accountShares, allAccountsShares, billModel, inOrder, isUndivided, organisationShares } from './billModel.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';
import { chargeItemCost, chargeItemUsage, type ServiceUsage } from './usageModel.ts';

/**
 * Panels of the same bill share one read, also with those of a page that was just left. What is changed or synced marks it
 * as old, and it is read anew.
 */
const shared = <Answer>(asked: readonly unknown[], read: () => Promise<Answer>): Promise<Answer> =>
  readShared({ queryKey: ['bills', 'panel', ...asked], queryFn: read, staleTime: 20_000 });

/** Reads what a panel shows; its data source must be complete. */
export async function loadPanelModel(source: PanelDataSource, asked: PanelRange): Promise<PanelChartModel> {
  // By days, the current month would lack accounts that are billed by the month, while the months before it have them.
  const range = asked.granularity === 'monthly' ? inWholeMonths(asked) : asked;
  const { type, groupBy, metric, serviceName = '', chargeItemName } = source;
  const isTotal = isUndivided(groupBy);
  const { toCurrency } = range;
  switch (type) {
    case 'pBills': {
      const bills = await byDayOrMonth(range, span => allAccountsBills(groupBy, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      return billModel(bills, metric, currency, isTotal ? undefined : bill => allAccountsShares(bill, groupBy));
    }
    case 'dBills': {
      const bills = await byDayOrMonth(range, span => organisationBills(source, span));
      const currency = toCurrency || currencyOf(...inOrder(bills));
      return billModel(bills, metric, currency, isTotal ? undefined : bill => organisationShares(bill, groupBy));
    }
    case 'vIzoze': {
      const bills = await byDayOrMonth(range, span => accountBills(source, span));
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
): Promise<Bill[]> {
  const bills = await list(range);
  const months = wholeMonthsOf(range);
  return months && bills.every(({ noData }) => noData) ? list(months) : bills;
}

function accountBills(source: PanelDataSource, { granularity, from, to, toCurrency }: PanelRange) {
  const { accountId, rbacAccessId, groupBy, filterDimensions, filterTags } = source;
  const includes = buildBillIncludes(filterDimensions ?? [], filterTags);
  const request = { groupBy: groupBy || 'total', includes, toCurrency, skipRows: true };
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
export async function serviceUsage(source: PanelDataSource, range: PanelRange): Promise<ServiceUsage> {
  const { accountId, rbacAccessId, serviceName = '', filterDimensions, filterTags } = source;
  const { granularity, from, to, toCurrency } = range;
  const service = { key: 'service', values: [serviceName] };
  const request = {
    includes: buildBillIncludes([service, ...(filterDimensions ?? [])], filterTags),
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
