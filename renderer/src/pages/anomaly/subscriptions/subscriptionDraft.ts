import { tagKeyOf } from '#common/billFilters.ts';
import type { BillFilters, DimensionFilter, Metric } from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import type { AnomalySubscriptionRequest } from '#page/api/accountBillCalls.ts';
import type { AnomalySubscription } from '#page/api/anomalySubscription.ts';

/** What the view shows as a new subscription is begun. */
export interface SubscriptionStart extends BillFilters {
  groupBy: string;
  billType: Metric;
  currency: string;
}

/** A subscription as its form holds it. */
export interface SubscriptionDraft extends SubscriptionStart {
  webhookId: string;
  title: string;
  checkAllGroups: boolean;
}

export function draftOf(
  { title, webhook, billType, groupBy, currency, checkAllGroups, includes }: AnomalySubscription,
  accountCurrency: string,
): SubscriptionDraft {
  return {
    webhookId: webhook?.id ?? '',
    title: title || '',
    groupBy: groupBy || 'service',
    billType: billType ?? 'invoice',
    currency: currencyOf({ currency }, { currency: accountCurrency }),
    checkAllGroups: checkAllGroups ?? false,
    filterDimensions: includes?.dimensions ?? [],
    filterTags: includes?.tag ?? null,
  };
}

export const newDraft = (title: string, start: SubscriptionStart, accountCurrency: string): SubscriptionDraft => ({
  ...start,
  groupBy: start.groupBy || 'service',
  currency: currencyOf(start, { currency: accountCurrency }),
  webhookId: '',
  title,
  checkAllGroups: true,
});

/**
 * The tag filter that goes with a grouping: what is monitored by a tag is filtered by the same one. The values of another
 * tag mean nothing there.
 */
export function tagFilterFor(groupBy: string, filter: DimensionFilter | null | undefined): DimensionFilter | undefined {
  const key = tagKeyOf(groupBy);
  if (key === undefined || filter?.key === key) return filter ?? undefined;
  return { key, values: [] };
}

type Filters = Pick<SubscriptionDraft, 'groupBy' | 'filterDimensions' | 'filterTags'>;

/** Some of the filters narrow what is monitored. */
export const hasFilters = ({ groupBy, filterDimensions, filterTags }: Filters) =>
  filterDimensions.length > 0 || Boolean(tagFilterFor(groupBy, filterTags)?.values.length);

export function subscriptionRequest({
  webhookId,
  title,
  groupBy,
  billType,
  currency,
  checkAllGroups,
  filterDimensions,
  filterTags,
}: SubscriptionDraft): AnomalySubscriptionRequest {
  const tag = tagFilterFor(groupBy, filterTags);
  return {
    title,
    granularity: 'daily',
    groupBy,
    groupKey: '',
    billType,
    toCurrency: currency,
    isDetail: false,
    webhookId,
    checkAllGroups,
    includes: { dimensions: filterDimensions, ...(tag && { tag }) },
  };
}
