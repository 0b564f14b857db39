/*
 * Turns the result of a resource read into the rows, title and messages of a TopListCard. Both
 * resource cards end here, so wording and failure handling are the same for one period and for a
 * range. It starts no read itself, but passes the read's refresh on as the retry.
 */
import { useTranslation } from 'react-i18next';
import type { Metric, ResourceBillSummary } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import type { ReadResult } from '#page/api/useRead.ts';
import { resourceRows } from './resourceRows.tsx';
import { TopListCard } from './TopListCard.tsx';

interface ResourceTopListProps {
  read: ReadResult<ResourceBillSummary[]>;
  metric: Metric;
  /** False: the account's bills don't tell of resources. */
  hasResourceBill: boolean | undefined;
  accountType: string | undefined;
  currency: string;
  groupBy: string;
  /** The period. */
  scope: string;
  /** The rows tell of the period before. */
  compared?: boolean;
}

/** The dearest resources, however they were asked for. */
export function ResourceTopList({
  read,
  metric,
  hasResourceBill,
  accountType,
  currency,
  groupBy,
  scope,
  compared = false,
}: ResourceTopListProps) {
  const { t } = useTranslation('bills');
  // Undefined means not known yet and is treated as yes, so the notice about missing resource
  // bills waits for a definite false.
  const isKnown = hasResourceBill !== false;
  // Where a provider bills objects other than resources, such as contracts, the title must not
  // call them resources.
  const title = t(
    providerHas('billingObjects', accountType) ? 'subscriptionCalendar.topBillingObjects' : 'overview.topResources',
  );
  // Virtual tags get the "assigned only" suffix because their unassigned groups are filtered out
  // before the read. Rows stay during a refresh, as the data is passed on beside the loading flag.
  // Without resource bills the error is dropped, so the explaining text shows in its place.
  return (
    <TopListCard
      label={isVtagGroupBy(groupBy) ? `${title} · ${t('vt:assignedOnly')}` : title}
      scope={scope}
      currency={currency}
      rows={resourceRows(read.data ?? [], { metric, accountType, currency, compared, t })}
      metric={metric}
      loading={read.loading || read.refreshing}
      error={isKnown ? read.error : undefined}
      onRetry={read.refresh}
      emptyText={isKnown ? undefined : t('detail.resourceBillsUnavailable')}
    />
  );
}
