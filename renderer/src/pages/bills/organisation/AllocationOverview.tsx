import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric, UBill } from '#common/billRecords.ts';
import { backendRangeEstimate } from '#common/estimates.ts';
import { today } from '#common/period.ts';
import { listUBillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { AggregateBriefPanel } from '../aggregate/AggregateBriefPanel.tsx';
import { useCalendarWindow } from '../aggregate/useCalendarWindow.ts';
import { AllocationRatioCard } from '../allocated/AllocationRatioCard.tsx';
import { BillCard } from '../cards/BillCard.tsx';
import { briefAccounts, withNoData } from './allocatedBills.ts';

/** Where a bill comes from. */
export interface AllocationSource {
  domainId: string;
  /** Absent: the whole organisation. */
  unitId: string | undefined;
  rulesetId: string;
  currency: string;
}

interface AllocationOverviewProps extends AllocationSource {
  bill: UBill;
  /** The bills that it was merged from. */
  buckets: readonly UBill[];
  start: string;
  end: string;
  metric: Metric;
  explorer: boolean;
}

const NO_BILLS: UBill[] = [];

/** What was allocated in a period, and when. */
export function AllocationOverview(props: AllocationOverviewProps) {
  const { domainId, unitId, rulesetId, currency, bill, buckets, start, end, metric, explorer } = props;
  const { rbacAccessId } = useGrant();
  const { month, setMonth, isWindow, from, to, isWhole } = useCalendarWindow(start, end, explorer);
  const query = { rulesetId, toCurrency: currency };
  const daily = useAsyncData(
    () => listUBillsSpan(domainId, unitId, query, from, to, 'daily', rbacAccessId),
    // oxlint-disable-next-line react/exhaustive-deps -- what the query holds
    [domainId, unitId, rulesetId, currency, from, to, rbacAccessId],
  );
  const days = useMemo(() => (daily.data ?? NO_BILLS).map(withNoData), [daily.data]);
  const briefDays = useMemo(
    () => days.map(day => ({ timestamp: day.timestamp, noData: day.noData, accounts: briefAccounts(day, metric) })),
    [days, metric],
  );
  const accounts = useMemo(() => briefAccounts(bill, metric), [bill, metric]);
  const reference = useMemo(() => buckets.flatMap(bucket => briefAccounts(bucket, metric)), [buckets, metric]);
  const asOf = today();
  const estimate =
    end >= asOf && (isWhole || !isWindow)
      ? backendRangeEstimate(buckets.map(withNoData), days, metric, start, end, asOf)
      : null;
  return (
    <AggregateBriefPanel
      payment={bill[metric]}
      accounts={accounts}
      referenceAccounts={reference}
      referenceLoading={false}
      referenceError={null}
      daily={briefDays}
      loading={daily.loading}
      error={daily.error}
      onRetry={daily.refresh}
      start={start}
      end={end}
      currency={currency}
      metric={metric}
      periodEstimate={estimate?.total ?? null}
      explorer={explorer}
      sideCard={explorer && <UnitList bill={bill} metric={metric} />}
      compositionCard={
        <AllocationRatioCard
          embedded={explorer}
          domainId={domainId}
          rulesetId={rulesetId}
          start={start}
          end={end}
          unitId={unitId}
          unitName={unitId && bill.fullName}
          rbacAccessId={rbacAccessId}
        />
      }
      calendarMonth={month}
      onCalendarMonthChange={setMonth}
      dailyWindowOnly={isWindow}
    />
  );
}

function UnitList({ bill, metric }: Pick<AllocationOverviewProps, 'bill' | 'metric'>) {
  const { t } = useTranslation('bills');
  const units = (bill.children ?? []).toSorted((one, other) => other[metric].curr.total - one[metric].curr.total);
  return (
    <BillCard title={t('allocation.viewByUnit')}>
      {units.length === 0 ? (
        <p className="px-4 pb-4 text-muted-foreground">{t('allocation.noChildUnits')}</p>
      ) : (
        <ul className="min-h-0 overflow-y-auto">
          {units.map(unit => (
            <li key={unit.id} className="flex h-9 items-center gap-2.5 border-t border-rule px-4">
              <span title={unit.fullName} className="min-w-0 flex-1 truncate">
                {unit.shortName || unit.fullName}
              </span>
              <span className="font-medium">
                <BriefMoney amount={unit[metric].curr.total} currency={bill.currency} />
              </span>
            </li>
          ))}
        </ul>
      )}
    </BillCard>
  );
}
