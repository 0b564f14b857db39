import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { AggregatedDay } from '#common/estimates.ts';
import { formatCurrency } from '#common/money.ts';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { CalendarDay } from '../calendar/CalendarDay.tsx';
import { CalendarLoading } from '../calendar/CalendarLoading.tsx';
import { heatLevels } from '../calendar/heatLevels.ts';
import { WeekGrid } from '../calendar/WeekGrid.tsx';
import { MonthSwitch } from '../calendar/MonthSwitch.tsx';
import { BillCard } from '../cards/BillCard.tsx';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { useToday } from '#page/components/useToday.ts';
import type { BriefAccount } from './BriefAccount.ts';

/** A dialog, open from the start. */
export type RenderDayDetails = (day: AggregatedDay<BriefAccount>, onClose: () => void) => ReactNode;

interface AggregateCalendarProps {
  rows: readonly AggregatedDay<BriefAccount>[];
  start: string;
  end: string;
  currency: string;
  /** First day of the month shown. */
  month: string;
  onMonthChange: (month: string) => void;
  /** No account reports days. */
  noDaily: boolean;
  loading: boolean;
  error: string | null;
  onRetry: () => unknown;
  /** Of the period, to compare with. Null: nothing is posted yet. */
  total: number | null;
  totalLabel: string;
  renderDayDetails: RenderDayDetails;
  /** At the foot of the card. */
  children: ReactNode;
}

const amountOf = ({ forecast, payment }: AggregatedDay<BriefAccount>) => (forecast ? payment.est : payment.curr);

/** What each day of a month cost over several accounts, or is expected to. */
export function AggregateCalendar(props: AggregateCalendarProps) {
  const { rows, start, end, currency, month, noDaily, loading, error } = props;
  const { t } = useTranslation('bills');
  const [selected, select] = useKeyedState<string | null>(`${month} ${start} ${end}`, null);
  const asOf = useToday();
  const days = useMemo(
    () =>
      new Map(
        rows
          .filter(row => row.timestamp.startsWith(month.slice(0, 7)) && (!row.noData || row.forecast))
          .map(row => [row.timestamp, row]),
      ),
    [rows, month],
  );
  const heat = useMemo(() => heatLevels(Array.from(days, ([date, row]) => [date, amountOf(row).total])), [days]);
  const posted = [...days.values()].filter(({ noData }) => !noData);
  const hasTotal = !loading && !error && posted.some(({ timestamp }) => timestamp <= asOf);
  const chosen = selected === null ? undefined : days.get(selected);

  function body() {
    if (noDaily) return <p className="px-4 pb-3 text-muted-foreground">{t('aggregateBrief.noDaily')}</p>;
    if (error && !loading) return <ChartError message={t('aggregateBrief.dailyFailed')} onRetry={props.onRetry} />;
    return (
      <div className="flex flex-1 px-2.5">
        {loading ? (
          <CalendarLoading month={month} />
        ) : (
          <WeekGrid
            month={month}
            renderDay={date => {
              const row = days.get(date);
              const amount = row && amountOf(row);
              const forecast = row?.forecast ?? false;
              const outside = date < start || date > end || (date > asOf && !forecast);
              return (
                <CalendarDay
                  date={date}
                  currency={currency}
                  amount={amount}
                  forecast={forecast}
                  level={heat.get(date)}
                  outside={outside}
                  hint={`${date} ${amount ? (forecast ? '≈ ' : '') + formatCurrency(amount.total, currency) : t('costCalendar.noData')}`}
                  selected={selected === date}
                  onOpen={row && !outside ? () => select(date) : undefined}
                />
              );
            }}
          />
        )}
      </div>
    );
  }
  return (
    <BillCard
      title={t('costCalendar.title')}
      className="h-full"
      actions={<MonthSwitch month={month} start={start} end={end} onChange={props.onMonthChange} />}
    >
      {body()}
      <div className="flex flex-wrap justify-between gap-x-6 gap-y-1 px-4 py-2 text-[11px] leading-[14px] text-muted-foreground">
        <div>
          {t('aggregateBrief.calendarTotal')}
          <div className="font-medium text-foreground">
            {hasTotal ? (
              <BriefMoney
                amount={posted.reduce((sum, { payment }) => sum + payment.curr.total, 0)}
                currency={currency}
              />
            ) : (
              '—'
            )}
          </div>
        </div>
        <div title={`${start} — ${end}`}>
          {props.totalLabel}
          <div className="tnum font-medium text-foreground">
            {props.total === null ? '—' : <MoneyFigures text={formatCurrency(props.total, currency)} />}
          </div>
        </div>
        <ul>
          <li className="flex items-center gap-1.5">
            <span aria-hidden className="size-2 rounded-[2px] bg-muted-foreground/60" />
            {t('aggregateBrief.onDemand')}
          </li>
          <li className="flex items-center gap-1.5">
            <span aria-hidden className="size-2 rounded-[2px] bg-success" />
            {t('aggregateBrief.subscription')}
          </li>
        </ul>
      </div>
      {props.children}
      {chosen && props.renderDayDetails(chosen, () => select(null))}
    </BillCard>
  );
}
