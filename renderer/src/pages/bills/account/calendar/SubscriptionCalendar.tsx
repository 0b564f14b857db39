import { hashKey } from '@tanstack/react-query';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { monthEnd, monthStart } from '#common/period.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { SubscriptionCalendarRequest } from '#page/api/subscriptionCalendar.ts';
import { cn } from '#page/components/classNames.ts';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useToday } from '#page/components/useToday.ts';
import { labelled } from '#page/config/labelled.ts';
import { CalendarDay } from '#page/billParts/calendar/CalendarDay.tsx';
import { CalendarDayDialog } from './CalendarDayDialog.tsx';
import { CalendarLoading } from '#page/billParts/calendar/CalendarLoading.tsx';
import { CalendarLegend, type MonthlyBill } from './CalendarLegend.tsx';
import { dayCost } from './dayCost.ts';
import { dayMarks } from './dayMarks.ts';
import { heatLevels } from '#page/billParts/calendar/heatLevels.ts';
import { WeekGrid } from '#page/billParts/calendar/WeekGrid.tsx';
import { MonthSwitch } from '#page/billParts/calendar/MonthSwitch.tsx';
import { RecurrenceSign } from './RecurrenceSign.tsx';
import { useSubscriptionCalendar } from './useSubscriptionCalendar.ts';

export interface SubscriptionCalendarProps {
  accountId: string;
  /** First and last day. */
  start: string;
  end: string;
  currency: string;
  groupBy: string;
  includes?: BillIncludes | undefined;
  metric?: Metric;
  /** One bill for each day: posted, or marked `noData` with what is expected. */
  dailyBills: readonly ABill[];
  dailyLoading?: boolean;
  dailyError?: unknown;
  onRetryDaily?: (() => unknown) | undefined;
  /** Whether the provider's subscription charges can be told apart by resource. */
  subscriptionDetailsSupported?: boolean;
  /** What the month's own bill says, to compare with. */
  bill?: MonthlyBill | undefined;
  /** At the foot of the card. */
  forecastNotice?: ReactNode;
  /** A coloured upper edge. */
  accent?: boolean;
}

/** What each day of a month cost or will cost, and the charges behind it. */
export function SubscriptionCalendar({
  accountId,
  start,
  end,
  currency,
  groupBy,
  includes,
  metric = 'payment',
  dailyBills,
  dailyLoading = false,
  dailyError,
  onRetryDaily,
  subscriptionDetailsSupported = true,
  bill,
  forecastNotice,
  accent = true,
}: SubscriptionCalendarProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const today = useToday();
  const isRange = !!start && !!end && start <= end;

  const view = hashKey([accountId, start, end, currency, groupBy, includes]);
  const [month, setMonth] = useKeyedState(view, monthStart(start));
  const [openDay, setOpenDay] = useKeyedState<string | undefined>(
    hashKey([view, metric, rbacAccessId, month]),
    undefined,
  );

  const first = start > month ? start : month;
  const last = end < monthEnd(month) ? end : monthEnd(month);
  const request: SubscriptionCalendarRequest = {
    start: first,
    end: last,
    mode: 'summary',
    toCurrency: currency,
    groupBy,
    includes: withVtagActivation({ groupBy, includes: includes ?? { dimensions: [] } }).includes,
  };
  const summary = useSubscriptionCalendar(accountId, request, isRange && subscriptionDetailsSupported);
  const marks = useMemo(() => dayMarks(summary.data?.days, metric), [summary.data, metric]);

  const bills = useMemo(() => new Map(dailyBills.map(day => [day.timestamp.slice(0, 10), day])), [dailyBills]);
  const { heat, total } = useMemo(() => {
    const shown = [...bills].filter(([date]) => date >= first && date <= last);
    const posted = shown.filter(([, day]) => !day.noData).map(([, day]) => day[metric]?.curr?.total ?? 0);
    return {
      heat: heatLevels(shown.map(([date, day]) => [date, dayCost(day, metric).amount?.total ?? 0])),
      total: posted.length ? posted.reduce((sum, amount) => sum + amount, 0) : undefined,
    };
  }, [bills, first, last, metric]);

  const renderDay = (date: string) => {
    const { amount, forecast } = dayCost(bills.get(date), metric);
    const recurrence = marks.get(date);
    const outside = date < start || date > end;
    const part = (name: 'onDemand' | 'subscription') =>
      labelled(t(`costCalendar.${name}`), formatCurrency(amount?.[name] ?? 0, currency));
    const hint = () => {
      if (!amount) return t('costCalendar.noData');
      if (forecast) return labelled(t('subscriptionCalendar.forecast'), `≈ ${formatCurrency(amount.total, currency)}`);
      return `${part('onDemand')} · ${part('subscription')}`;
    };
    return (
      <CalendarDay
        date={date}
        currency={currency}
        amount={amount}
        forecast={forecast}
        level={heat.get(date)}
        outside={outside}
        hint={hint()}
        mark={recurrence && <RecurrenceSign recurrence={recurrence} labelled />}
        selected={date === openDay}
        onOpen={forecast || date <= today ? () => setOpenDay(date) : undefined}
      />
    );
  };

  function content() {
    if (dailyError && !dailyLoading) {
      return (
        <div className="p-4">
          <StatePanel
            variant="inline"
            kind="error"
            title={t('common:state.loadFailed')}
            error={dailyError}
            onRetry={onRetryDaily}
          />
        </div>
      );
    }
    if (!isRange) return <p className="px-4 pb-4 text-muted-foreground">{t('subscriptionCalendar.rangeLimit')}</p>;
    return (
      <div className="flex flex-1 flex-col px-2.5 pb-2">
        {dailyLoading ? <CalendarLoading month={month} /> : <WeekGrid month={month} renderDay={renderDay} />}
      </div>
    );
  }

  const title = t('costCalendar.title');
  return (
    <section
      aria-label={title}
      className={cn(
        '@container flex h-full min-w-0 flex-col rounded-card border border-border bg-card shadow-[0_1px_2px_rgb(0_0_0/0.03)]',
        accent && 'border-t-info/45',
      )}
    >
      <header className="flex min-h-10 shrink-0 items-center gap-2 py-1.5 pr-2 pl-4">
        <h3 className="text-title font-semibold">{title}</h3>
        <span className="text-caption text-muted-foreground @min-[560px]:hidden">{currency}</span>
        <div className="ml-auto">
          {isRange && <MonthSwitch month={month} start={start} end={end} onChange={setMonth} />}
        </div>
      </header>
      {content()}
      {isRange && (dailyLoading || !dailyError) && (
        <CalendarLegend
          loading={dailyLoading}
          total={total}
          currency={currency}
          bill={bill?.month === month.slice(0, 7) ? bill : undefined}
          marks={subscriptionDetailsSupported}
          marksFailed={summary.cause !== null}
          onRetryMarks={() => void summary.refresh()}
        />
      )}
      {forecastNotice && (
        <div className="border-t border-rule px-4 py-2 text-caption text-muted-foreground">{forecastNotice}</div>
      )}
      {openDay && (
        <CalendarDayDialog
          key={openDay}
          date={openDay}
          accountId={accountId}
          request={request}
          metric={metric}
          bill={bills.get(openDay)}
          detailed={subscriptionDetailsSupported}
          marked={marks.has(openDay)}
          hasSubscriptions={!!summary.data?.days?.some(day => day.date === openDay && day.hasSubscriptions)}
          onClose={() => setOpenDay(undefined)}
        />
      )}
    </section>
  );
}
