import { Info } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { RecurrenceSign } from './RecurrenceSign.tsx';

export interface MonthlyBill {
  /** YYYY-MM */
  month: string;
  total: number;
}

interface CalendarLegendProps {
  /** The days are still being read. */
  loading: boolean;
  /** The sum of the posted days; undefined when there are none. */
  total: number | undefined;
  currency: string;
  /** The bill of the month shown. */
  bill: MonthlyBill | undefined;
  /** The calendar marks days with subscriptions. */
  marks: boolean;
  marksFailed: boolean;
  onRetryMarks: () => void;
}

/** The sum of a calendar of costs and what its signs mean. */
export function CalendarLegend(props: CalendarLegendProps) {
  const { loading, total, currency, bill, marks, marksFailed, onRetryMarks } = props;
  const { t } = useTranslation('bills');
  const gap = bill && total !== undefined && !loading ? total - bill.total : 0;
  return (
    <footer className="flex shrink-0 flex-wrap justify-between gap-x-6 gap-y-1 px-4 pt-1 pb-2.5 text-[11px] leading-[14px] text-muted-foreground">
      <div>
        {t('costCalendar.dailyTotal')}
        {loading ? (
          <Skeleton className="my-px w-16" />
        ) : total === undefined ? (
          <div title={t('costCalendar.noData')}>{'—'}</div>
        ) : (
          <div title={formatCurrency(total, currency)} className="tnum font-semibold text-foreground">
            <MoneyFigures text={formatCompactCurrency(total, currency)} />
          </div>
        )}
      </div>
      <ul>
        <li className="flex items-center gap-1.5">
          <span aria-hidden className="size-2 rounded-[2px] bg-muted-foreground/60" />
          {t('costCalendar.onDemand')}
        </li>
        <li className="flex items-center gap-1.5">
          <span aria-hidden className="size-2 rounded-[2px] bg-success" />
          {t('costCalendar.subscription')}
        </li>
      </ul>
      {marks && (
        <ul>
          <li className="flex items-center gap-1.5">
            <RecurrenceSign recurrence="recurring" />
            {t('subscriptionCalendar.previousMonth')}
          </li>
          <li className="flex items-center gap-1.5">
            <RecurrenceSign recurrence="first_seen" />
            {t('subscriptionCalendar.newDate')}
          </li>
        </ul>
      )}
      {bill && Math.abs(gap) >= EPSILON && (
        <div title={t('costCalendar.billGapHint')} className="tnum flex basis-full items-center gap-1">
          <Info aria-hidden className="size-3 shrink-0" />
          {t('costCalendar.billGap', {
            gap: (gap > 0 ? '+' : '') + formatCurrency(gap, currency),
            bill: formatCurrency(bill.total, currency),
          })}
        </div>
      )}
      {marks && marksFailed && (
        <output className="flex basis-full items-center gap-2">
          {t('costCalendar.historyUnavailable')}
          <button type="button" className="text-foreground underline underline-offset-2" onClick={onRetryMarks}>
            {t('common:queryError.retry')}
          </button>
        </output>
      )}
    </footer>
  );
}
