import { buildBillIncludes } from '#common/billFilters.ts';
import type { PBill, UBill } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import { listPBillsSpan, listUBillsSpan, listUsageV1Span, listABillsSpan } from '#page/api/billSpans.ts';
import { readShared } from '#page/api/queryClient.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { accountParts, allAccountsParts, billModel, inOrder, organisationParts } from './billModel.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';
import { chargeItemCost, chargeItemUsage, type ServiceUsage } from './usageModel.ts';

/**
 * Panels of the same bill share one read, also with those of a page that was just left. What is changed or synced marks it
 * as old, and it is read anew.
 */
const shared = <Answer>(asked: readonly unknown[], read: () => Promise<Answer>): Promise<Answer> =>
  readShared({ queryKey: ['bills', 'panel', ...asked], queryFn: read, staleTime: 20_000 });

/** Reads what a panel shows; its data source must be complete. */
export async function loadPanelModel(source: PanelDataSource, range: PanelRange): Promise<PanelChartModel> {
  const { type, groupBy, metric, serviceName = '', chargeItemName } = source;
  const isTotal = !groupBy || groupBy === 'total';
  const { toCurrency } = range;
  switch (type) {
    case 'pBills': {
      const bills = await allAccountsBills(groupBy, range);
      const currency = toCurrency || currencyOf(...inOrder(bills));
      return billModel(bills, metric, currency, isTotal ? undefined : bill => allAccountsParts(bill, groupBy));
    }
    case 'dBills': {
      const bills = await organisationBills(source, range);
      const currency = toCurrency || currencyOf(...inOrder(bills));
      return billModel(bills, metric, currency, isTotal ? undefined : bill => organisationParts(bill, groupBy));
    }
    case 'vIzoze': {
      const bills = await accountBills(source, range);
      const currency = currencyOf(...inOrder(bills).toReversed(), { currency: toCurrency });
      return billModel(bills, metric, currency, isTotal ? undefined : accountParts);
    }
    case 'chargeItemUsage':
      return chargeItemUsage(await serviceUsage(source, range), serviceName, chargeItemName);
    case 'chargeItemBills':
    case 'chargeItemUsageGroup':
      return chargeItemCost(await serviceUsage(source, range), metric);
  }
}

function accountBills(source: PanelDataSource, { granularity, from, to, toCurrency }: PanelRange) {
  const { accountId, rbacAccessId, groupBy, filterDimensions, filterTags } = source;
  const includes = buildBillIncludes(filterDimensions ?? [], filterTags);
  const request = { groupBy: groupBy || 'total', includes, toCurrency, skipRows: true };
  return shared(['abill', accountId, request, from, to, rbacAccessId, granularity], () =>
    listABillsSpan(accountId, request, from, to, rbacAccessId, granularity),
  );
}

/** Every bill has the amounts of accounts and providers: panels of these share the undivided one. */
function allAccountsBills(groupBy: string | undefined, { granularity, from, to, toCurrency }: PanelRange) {
  const isUndivided = !groupBy || groupBy === 'account' || groupBy === 'provider';
  const request = {
    groupBy: isUndivided ? 'total' : groupBy,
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

/** What a service's charge items cost and how much of them was used. */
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
  return { range, ...usage };
}
