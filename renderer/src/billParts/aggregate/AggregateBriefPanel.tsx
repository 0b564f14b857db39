import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillMoney, Metric } from '#common/billRecords.ts';
import { aggregateDailyRows, monthlyOnlyAccounts, supportsDailyCostData } from '#common/estimates.ts';
import { formatCurrency } from '#common/money.ts';
import { isWholeMonths } from '#common/period.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useToday } from '#page/components/useToday.ts';
import { BillCard } from '../cards/BillCard.tsx';
import { BillCompositionBar } from '../cards/BillCompositionBar.tsx';
import { DBillDailyTrendCard } from '../cards/DBillDailyTrendCard.tsx';
import { AggregateCalendar, type RenderDayDetails } from './AggregateCalendar.tsx';
import type { BriefAccount, BriefDay } from './BriefAccount.ts';
import { DailyCoverage } from './DailyCoverage.tsx';
import { NoBillYet } from './NoBillYet.tsx';
import type { PreviousMoney } from './usePreviousMoney.ts';

interface AggregateBriefPanelProps {
  /** Of the whole period. */
  bill: Pick<BillMoney, Metric>;
  /** What the time before a range cost, where the bill doesn't say it; null where nothing compares. */
  previous?: PreviousMoney;
  accounts: readonly BriefAccount[];
  /** Of the monthly bills of every month of the period: they tell which accounts there are to expect. */
  referenceAccounts: readonly BriefAccount[];
  referenceLoading: boolean;
  referenceError: string | null;
  daily: readonly BriefDay[];
  loading: boolean;
  error: string | null;
  onRetry: () => unknown;
  /** First and last day. */
  start: string;
  end: string;
  currency: string;
  metric: Metric;
  /** Null where nobody can tell. */
  periodEstimate: number | null;
  /** Some accounts have no estimate. */
  forecastPartial?: boolean;
  /** Without the trend, beside `sideCard`. */
  explorer?: boolean;
  sideCard?: ReactNode;
  /** Takes the place of the composition. */
  compositionCard?: ReactNode;
  /** First day of the month that the calendar shows. */
  calendarMonth: string;
  onCalendarMonthChange: (month: string) => void;
  /** The daily bills are those of the calendar's month alone. */
  dailyWindowOnly?: boolean;
  /** What a day of the calendar opens. */
  renderDayDetails: RenderDayDetails;
}

/** What several accounts cost together in a period, day by day as far as they report days. */
export function AggregateBriefPanel(props: AggregateBriefPanelProps) {
  const { accounts, referenceAccounts, daily, start, end, currency, metric, explorer = false } = props;
  const { t } = useTranslation('bills');
  const asOf = useToday();
  const isWhole = isWholeMonths(start, end);
  const rows = useMemo(() => aggregateDailyRows(daily, start, end, asOf), [daily, start, end, asOf]);
  const forecastRows = useMemo(() => rows.filter(row => row.forecast).map(row => ({ ...row, noData: true })), [rows]);
  const monthlyOnly = useMemo(() => monthlyOnlyAccounts(referenceAccounts), [referenceAccounts]);
  const isSettled = !props.referenceLoading && !props.referenceError;
  const noDaily =
    isSettled && referenceAccounts.length > 0 && referenceAccounts.every(({ type }) => !supportsDailyCostData(type));

  const total = props.bill[metric].curr.total;
  // Before the first account there was no bill, which isn't one of nothing.
  const isPosted = accounts.length === 0 ? total !== 0 : accounts.some(({ noData }) => !noData);
  const monthlyAmount = monthlyOnly.reduce((sum, { amount }) => sum + amount, 0);
  const daysTotal = rows.filter(({ noData }) => !noData).reduce((sum, { payment }) => sum + payment.curr.total, 0);
  const unexplained = total - daysTotal - monthlyAmount;
  const comparable = isWhole && !props.loading && !props.error && !props.dailyWindowOnly && isSettled;
  const isOff = comparable && Math.abs(unexplained) >= Math.max(0.02, 0.005 * accounts.length * rows.length);

  const composition = props.compositionCard ?? (
    <Composition accounts={accounts} total={total} currency={currency} isWhole={isWhole} framed={!explorer} />
  );
  const isPartial = !isWhole && monthlyOnly.length > 0;
  const totalLabel = t(isPartial ? 'aggregateBrief.partialTotal' : 'aggregateBrief.total');
  const figures = (
    <Figures
      {...props}
      // What is billed by the month has no bill of single days; the calendar's coverage tells of it.
      accounts={isWhole ? accounts : accounts.filter(({ type }) => supportsDailyCostData(type))}
      isPosted={isPosted}
      label={[!explorer && totalLabel, (explorer || metric === 'invoice') && t(`charts.${metric}`)]
        .filter(Boolean)
        .join(' · ')}
      hasEstimate={end >= asOf}
      estimate={props.loading || props.error || !isSettled ? null : props.periodEstimate}
    />
  );
  const calendar = (
    <AggregateCalendar
      rows={rows}
      start={start}
      end={end}
      currency={currency}
      month={props.calendarMonth}
      onMonthChange={props.onCalendarMonthChange}
      noDaily={noDaily}
      loading={props.loading}
      error={props.error}
      onRetry={props.onRetry}
      renderDayDetails={props.renderDayDetails}
      total={isPosted ? total : null}
      totalLabel={t(isPartial ? 'aggregateBrief.partialTotal' : 'aggregateBrief.periodTotal')}
    >
      <DailyCoverage
        monthlyOnly={monthlyOnly}
        loading={props.referenceLoading}
        failed={props.referenceError !== null}
        isWhole={isWhole}
        currency={currency}
        difference={isOff ? unexplained : undefined}
      />
    </AggregateCalendar>
  );
  if (explorer) {
    return (
      <div className="@container">
        <div className="grid gap-3 *:min-w-0 @min-[1080px]:grid-cols-4">
          <div className="flex flex-col gap-3 rounded-card border border-border bg-card py-3">
            {figures}
            <div className="border-t border-rule px-4 pt-3">{composition}</div>
          </div>
          <div className="@min-[1080px]:col-span-2">{calendar}</div>
          {/* As high as the calendar beside it, whatever it lists. */}
          <div className="relative">
            <div className="flex max-h-[360px] flex-col *:min-h-0 *:flex-1 @min-[1080px]:absolute @min-[1080px]:inset-0 @min-[1080px]:max-h-none">
              {props.sideCard}
            </div>
          </div>
        </div>
      </div>
    );
  }
  return (
    <div className="@container">
      <div className="grid gap-3 *:min-w-0 @min-[860px]:grid-cols-2">
        <div className="flex items-center rounded-card border border-border bg-card py-3 *:flex-1">{figures}</div>
        {composition}
        {noDaily ? (
          <BillCard title={t('billOverview.briefView.costTrend')}>
            <p className="px-4 pb-4 text-muted-foreground">{t('aggregateBrief.noDaily')}</p>
          </BillCard>
        ) : (
          <DBillDailyTrendCard
            rows={rows}
            forecastRows={forecastRows}
            metric={metric}
            start={start}
            end={end}
            currency={currency}
            loading={props.loading}
            error={props.error}
            onRetry={props.onRetry}
            hideDateLabels
          />
        )}
        {calendar}
      </div>
    </div>
  );
}

interface FiguresProps extends Pick<
  AggregateBriefPanelProps,
  'bill' | 'previous' | 'accounts' | 'currency' | 'metric' | 'forecastPartial' | 'explorer'
> {
  label: string;
  /** There are costs already. */
  isPosted: boolean;
  /** The period isn't over. */
  hasEstimate: boolean;
  estimate: number | null;
}

function Figures(props: FiguresProps) {
  const { bill, previous, currency, metric, forecastPartial, explorer, label, hasEstimate, estimate } = props;
  const { t } = useTranslation('bills');
  const { curr, prev } = bill[metric];
  const earlier = previous?.data;
  const before = previous === undefined ? prev : earlier && !earlier.noData && earlier[metric].curr;
  const kind = forecastPartial ? 'partialForecast' : 'forecast';
  const help = t(estimate === null ? 'aggregateBrief.forecastUnavailable' : `aggregateBrief.${kind}Help`);
  return (
    <div className={explorer ? 'flex flex-col gap-3 px-4' : 'grid auto-cols-fr grid-flow-col'}>
      <div className={explorer ? '' : 'min-w-0 px-4'}>
        <div className="text-caption text-muted-foreground">{label}</div>
        <MoneyAmount value={props.isPosted ? curr.total : null} currency={currency} size="lg" compactAmounts />
        <div className="text-caption text-muted-foreground">
          {`${t('pbill.briefPrevious')} `}
          {previous && !previous.data ? (
            <Unknown {...previous} />
          ) : before ? (
            <span className="tnum font-medium text-foreground">
              <MoneyFigures text={formatCurrency(before.total, currency)} />
            </span>
          ) : (
            <NoValue />
          )}
        </div>
        <NoBillYet accounts={props.accounts} />
      </div>
      {hasEstimate && (
        <div
          className={
            explorer
              ? 'flex items-center justify-between gap-2 rounded-control border border-dashed border-border px-3 py-1.5'
              : 'min-w-0 border-l border-rule px-4'
          }
        >
          <div className="flex items-center gap-1 text-caption text-muted-foreground">
            {t(`aggregateBrief.${kind}`)}
            <HelpTip text={help} />
          </div>
          {estimate === null ? (
            <span className="text-muted-foreground">{'—'}</span>
          ) : (
            <span className="flex items-baseline gap-1.5">
              <span className={explorer ? 'text-muted-foreground' : 'text-headline text-muted-foreground'}>{'≈'}</span>
              <MoneyAmount value={estimate} currency={currency} size={explorer ? 'sm' : 'lg'} compactAmounts />
            </span>
          )}
        </div>
      )}
    </div>
  );
}

/** In the place of an amount that is being read or couldn't be. */
function Unknown({ error, refresh }: NonNullable<PreviousMoney>) {
  const { t } = useTranslation('common');
  if (!error) return <Skeleton aria-busy className="inline-block h-2.5 w-20" />;
  return (
    <button
      type="button"
      title={error}
      className="font-medium text-foreground underline"
      onClick={() => void refresh()}
    >
      {t('action.retry')}
    </button>
  );
}

interface CompositionProps {
  accounts: readonly BriefAccount[];
  total: number;
  currency: string;
  isWhole: boolean;
  framed: boolean;
}

function Composition({ accounts, total, currency, isWhole, framed }: CompositionProps) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const sum = (part: 'onDemand' | 'subscription') =>
    accounts.reduce((all, { payment }) => all + (payment.curr?.[part] ?? 0), 0);
  const onDemand = sum('onDemand');
  const subscription = sum('subscription');
  const rest = total - onDemand - subscription;
  const row = (key: string, amount: number, color: string) => {
    const label = t(`aggregateBrief.${key}`);
    return { key, label, amount, color, description: `${label} · ${formatCurrency(amount, currency)}` };
  };
  const rows = [row('onDemand', onDemand, colors[0]!), row('subscription', subscription, colors[1]!)];
  // Less is what rounding each account leaves.
  if (Math.abs(rest) >= Math.max(0.02, 0.005 * accounts.length)) rows.push(row('unclassified', rest, axisTick));
  const content = (
    <>
      <div className="mb-2 flex items-center gap-1.5">
        <h3 className={framed ? 'text-title font-semibold' : 'text-caption text-muted-foreground'}>
          {t('aggregateBrief.composition')}
        </h3>
        <HelpTip text={t(isWhole ? 'aggregateBrief.compositionHelp' : 'aggregateBrief.compositionPartialHelp')} />
      </div>
      <BillCompositionBar rows={rows} currency={currency} />
    </>
  );
  return framed ? <section className="rounded-card border border-border bg-card p-4">{content}</section> : content;
}
