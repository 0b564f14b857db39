import type { PBill, UBill } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import type { UsageServiceBucket } from '#page/api/accountBillCalls.ts';
import { listPBillsSpan, listUBillsSpan, listUsageV1Span, listABillsSpan } from '#page/api/billSpans.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { accountParts, allAccountsParts, billModel, inOrder, isUndivided, organisationParts } from './billModel.ts';
import { cachedRequest } from './cachedRequest.ts';
import type { PanelChartModel, PanelRange } from './PanelChartModel.ts';
import { chargeItemCost, chargeItemUsage } from './usageModel.ts';

/** Reads what a panel shows; its data source must be complete. */
export async function loadPanelModel(source: PanelDataSource, range: PanelRange): Promise<PanelChartModel> {
  const { type, groupBy, metric, serviceName = '', chargeItemName } = source;
  const isTotal = isUndivided(groupBy);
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
      const { accountId, rbacAccessId, filterDimensions, filterTags } = source;
      const request = {
        groupBy: groupBy || 'total',
        includes: { dimensions: filterDimensions ?? [], ...(filterTags && { tag: filterTags }) },
        toCurrency,
      };
      const { from, to, granularity } = range;
      const bills = await listABillsSpan(accountId, request, from, to, rbacAccessId, granularity);
      const currency = currencyOf(...inOrder(bills).toReversed(), { currency: toCurrency });
      return billModel(bills, metric, currency, isTotal ? undefined : accountParts);
    }
    case 'chargeItemUsage':
      return chargeItemUsage(await serviceUsage(source, range), range, serviceName, chargeItemName);
    case 'chargeItemBills':
    case 'chargeItemUsageGroup':
      return chargeItemCost(await serviceUsage(source, range), range, metric);
  }
}

/** The amounts of accounts and providers are in the undivided bills, which other panels ask for as well. */
function allAccountsBills(groupBy: string | undefined, { granularity, from, to, toCurrency }: PanelRange) {
  const asked = !groupBy || groupBy === 'account' || groupBy === 'provider' ? 'total' : groupBy;
  const request = {
    groupBy: asked,
    toCurrency,
    filters: [],
    userShareOnly: false,
    teamShareOnly: { enabled: false, teamId: '' },
  };
  return cachedRequest<PBill[]>(['pbill', asked, granularity, from, to, toCurrency].join(':'), () =>
    listPBillsSpan(request, from, to, granularity),
  );
}

function organisationBills(
  { domainId = '', rulesetId = '', rbacAccessId }: PanelDataSource,
  { granularity, from, to, toCurrency }: PanelRange,
) {
  const request = { ...(rulesetId && { rulesetId }), toCurrency };
  const key = ['dbill', domainId, rulesetId, granularity, from, to, toCurrency, rbacAccessId].join(':');
  return cachedRequest<UBill[]>(key, () =>
    listUBillsSpan(domainId, undefined, request, from, to, granularity, rbacAccessId),
  );
}

/** What a service's charge items cost and how much of them was used. */
export function serviceUsage(
  { accountId, rbacAccessId, serviceName = '', filterDimensions, filterTags }: PanelDataSource,
  { granularity, from, to, toCurrency }: PanelRange,
): Promise<UsageServiceBucket[]> {
  const service = { key: 'service', values: [serviceName] };
  const request = {
    includes: { dimensions: [service, ...(filterDimensions ?? [])], ...(filterTags && { tag: filterTags }) },
    ...(toCurrency && { toCurrency }),
    isResource: false,
  };
  return listUsageV1Span(accountId, request, from, to, granularity, rbacAccessId);
}
