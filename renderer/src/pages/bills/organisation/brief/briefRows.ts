import { type BriefCoverage, summarizeParts } from '#common/allocationMapping.ts';
import type { AllocatedUsageRow } from '#common/allocationRows.ts';
import type { List, Metric, UnitValue } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import type { BriefResource } from './useBriefResources.ts';

export interface BriefTopRow {
  key: string;
  name: string;
  amount: number;
  providerType: string | undefined;
  /** Where it belongs: the account, the service, the region. */
  account: string;
  service: string | undefined;
  region: string | undefined;
  /** Null where it can't be told, absent where there is none. */
  coverage?: number | null | undefined;
  periods: BriefCoverage['periods'];
  details: BriefDetail[];
}

export interface BriefDetail {
  key: string;
  label: string;
  /** Below the label. */
  hint?: string;
  /** Money, or a text. */
  value: number | string;
}

/** What the rows can't say by themselves. */
export interface BriefWords {
  usage: string;
  resourceCount: string;
  orders: string;
  quantity: (value: number) => string;
  noUnit: string;
}

const quantitiesOf = (values: List<Pick<UnitValue, 'unit' | 'curr'>> | undefined, { quantity, noUnit }: BriefWords) =>
  (values ?? []).filter(({ curr }) => curr > 0).map(({ unit, curr }) => `${quantity(curr)} ${unit || noUnit}`);

function coverageOf({ coverage, coverageParts }: Pick<BriefResource, 'coverage' | 'coverageParts'>) {
  return summarizeParts(coverageParts) ?? { coverage, periods: [] };
}

export function resourceRow(resource: BriefResource, metric: Metric, words: BriefWords): BriefTopRow {
  const { owner, resourceId, mrn, alias, serviceName, regionName, chargeItems } = resource;
  return {
    ...coverageOf(resource),
    // An account and its mounted copy may both have the resource.
    key: `${acctKey(owner)}|${resourceId || mrn}`,
    name: alias || resourceId || mrn || serviceName,
    amount: resource[metric].curr.total,
    providerType: owner.accountType,
    account: owner.accountName || owner.accountId,
    service: serviceName,
    region: regionName,
    details: (chargeItems ?? [])
      .map(({ code, name, bill, usageSum }) => ({
        key: code || name,
        label: name || code,
        hint: quantitiesOf(usageSum, words).join(' · '),
        value: bill[metric].curr.total,
      }))
      .filter(({ value }) => value > 0)
      .toSorted((one, other) => other.value - one.value),
  };
}

export function usageRow(row: AllocatedUsageRow, metric: Metric, words: BriefWords): BriefTopRow {
  const { accountId = '', accountName, uniqKey = '', chargeItemName, chargeItemCode } = row;
  const { resourceCount, orderList } = row;
  return {
    ...coverageOf(row),
    key: `${accountId}|${uniqKey}`,
    name: chargeItemName || chargeItemCode || '—',
    amount: row.bill[metric].curr.total,
    providerType: row.accountType,
    account: accountName || accountId,
    service: row.serviceName,
    region: row.regionName,
    details: [
      ...quantitiesOf(row.usageByUnit, words).map((value, index) => ({
        key: `usage ${index}`,
        label: words.usage,
        value,
      })),
      ...(resourceCount && resourceCount.curr > 0
        ? [{ key: 'resourceCount', label: words.resourceCount, value: words.quantity(resourceCount.curr) }]
        : []),
      ...(orderList?.length
        ? [
            {
              key: 'orders',
              label: words.orders,
              value: words.quantity(orderList.reduce((sum, { count }) => sum + count, 0)),
            },
          ]
        : []),
    ],
  };
}
