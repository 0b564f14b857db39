/*
 * Lays out the summary cards and feeds those it builds itself. It reads the bill types for the
 * period, makes the composition from them and hands that to the caller's paymentCard function,
 * which decides where in the first card it goes. The calendar gets the same period, currency and
 * filters, plus the daily props passed through untouched. Accounts without daily cost data get a
 * placeholder of the same width.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillIncludes, Metric } from '#common/billRecords.ts';
import { supportsDailyCostData, supportsSubscriptionForecast } from '#common/estimates.ts';
import { isVtagGroupBy, withVtagActivation } from '#common/virtualTags.ts';
import { SubscriptionCalendar, type SubscriptionCalendarProps } from '../calendar/SubscriptionCalendar.tsx';
import type { OrderBucket } from './billTypes.ts';
import { DailyBillingUnavailable } from './DailyBillingUnavailable.tsx';
import { OrderTypeComposition } from './OrderTypeComposition.tsx';
import { SUMMARY_GRID } from '#page/billParts/cards/summaryGrid.ts';
import { useBillTypes } from './useBillTypes.ts';

/**
 * One array for all renders, so the composition gets the same reference for as long as there is no
 * data.
 */
const NO_BUCKETS: OrderBucket[] = [];

/**
 * These props are taken from the calendar's own type and collected in the rest parameter, so one
 * added to this list reaches the calendar without further wiring.
 */
interface ExplorerSummarySectionProps extends Pick<
  SubscriptionCalendarProps,
  'bill' | 'dailyBills' | 'dailyLoading' | 'dailyError' | 'onRetryDaily'
> {
  metric?: Metric;
  accountId: string;
  /** The provider's type code. */
  accountType: string;
  /**
   * Matters for AWS only, where undefined counts as no.
   */
  hasResourceBill?: boolean | undefined;
  /** First and last day. */
  start: string;
  end: string;
  currency: string;
  /**
   * Besides grouping the reads, this decides whether the composition is limited to what is
   * assigned, which is the case for virtual tags.
   */
  groupBy: string;
  includes: BillIncludes;
  /** Puts what the cost is made of into the first card. */
  paymentCard: (composition: ReactNode) => ReactNode;
  /** At the foot of the first card. */
  balanceCard?: ReactNode;
  /**
   * Placed as given in the last column; unlike paymentCard it gets nothing from here.
   */
  resourceCard: ReactNode;
}

/** Four columns: what a period cost, its days, which take two, and its dearest resources. */
export function ExplorerSummarySection({
  metric = 'payment',
  accountId,
  accountType,
  hasResourceBill,
  start,
  end,
  currency,
  groupBy,
  includes,
  paymentCard,
  balanceCard,
  resourceCard,
  ...calendar
}: ExplorerSummarySectionProps) {
  const { t } = useTranslation('bills');
  // Both the bill types and the calendar use these adjusted filters. Passing the original ones to
  // either would let the two cards cover different costs.
  const scope = withVtagActivation({ groupBy, includes }).includes;
  const types = useBillTypes({ accountId, start, end, groupBy, currency, includes: scope });

  // AWS tells subscriptions apart only in its resource bills.
  const hasDetails = supportsSubscriptionForecast(accountType) && (accountType !== 'AWS' || hasResourceBill === true);
  // Loading means neither data nor an error yet, so once there is data, reading it again does not
  // bring the loading state back.
  const composition = (
    <>
      <OrderTypeComposition
        embedded
        metric={metric}
        accountType={accountType}
        buckets={types.data ?? NO_BUCKETS}
        assignedOnly={isVtagGroupBy(groupBy)}
        currency={currency}
        loading={types.data === null && types.cause === null}
        error={types.cause}
        onRetry={types.refresh}
      />
      {balanceCard}
    </>
  );
  // The column span depends on the width of this container and not on the window. The container
  // has to be an element around the grid, since a container query looks at an ancestor.
  return (
    <div className="@container">
      <div className={SUMMARY_GRID}>
        <div className="min-w-0">{paymentCard(composition)}</div>
        <div className="min-w-0 @min-[620px]:col-span-2">
          {supportsDailyCostData(accountType) ? (
            <SubscriptionCalendar
              {...calendar}
              metric={metric}
              accountId={accountId}
              start={start}
              end={end}
              currency={currency}
              groupBy={groupBy}
              includes={scope}
              subscriptionDetailsSupported={hasDetails}
            />
          ) : (
            <DailyBillingUnavailable title={t('costCalendar.title')} />
          )}
        </div>
        <div className="min-w-0">{resourceCard}</div>
      </div>
    </div>
  );
}
