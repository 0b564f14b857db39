import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { type CalendarDayGroups, calendarDayGroupComposition } from './calendarDayGroupComposition.ts';
import { CALENDAR_DAY_PAGE_SIZE, type DayDetail } from './DayDetail.ts';
import { DayPage } from './DayPage.tsx';
import { dayCost } from './dayCost.ts';
import { useDayGroups } from './useDayGroups.ts';

/** What each group of the view cost on demand on one day. */
export function DayGroups({ date, accountId, request, metric, bill }: DayDetail) {
  const { t } = useTranslation('bills');
  const [page, setPage] = useState(0);
  const { amount, forecast } = dayCost(bill, metric);
  // What is expected stands in the calendar's own answer.
  const posted = useDayGroups(accountId, request, date, !forecast && !!amount);
  const groups = calendarDayGroupComposition(forecast ? bill : posted.data, metric, forecast);
  const known = !!amount && (forecast || posted.isSuccess);

  const list = () => {
    if (!amount) return <p className="text-muted-foreground">{t('costCalendar.noData')}</p>;
    if (!forecast && posted.isPending) return <LoadingState variant="table" label={t('loading')} />;
    if (!forecast && posted.isError) {
      return (
        <StatePanel
          variant="inline"
          kind="error"
          title={t('common:state.loadFailed')}
          error={posted.error}
          onRetry={posted.refetch}
        />
      );
    }
    if (!groups.total) return <p className="text-muted-foreground">{t('costCalendar.emptyGroups')}</p>;
    return (
      <GroupTable
        groupTitle={groupLabel(request.groupBy)}
        amountTitle={t(`charts.${metric}`)}
        rows={groups.rows.slice(page * CALENDAR_DAY_PAGE_SIZE, (page + 1) * CALENDAR_DAY_PAGE_SIZE)}
        totalAmount={groups.totalAmount}
        currency={(!forecast && groups.currency) || request.toCurrency}
        forecast={forecast}
      />
    );
  };

  const count = { value: groups.total, text: t('costCalendar.groupCount', { count: groups.total }) };
  return (
    <DayPage forecast={forecast} page={page} count={known ? count : undefined} onPageChange={setPage}>
      {list()}
    </DayPage>
  );
}

interface GroupTableProps extends Pick<CalendarDayGroups, 'rows' | 'totalAmount' | 'currency'> {
  groupTitle: string;
  amountTitle: string;
  forecast: boolean;
}

function GroupTable({ groupTitle, amountTitle, rows, totalAmount, currency, forecast }: GroupTableProps) {
  const { t, i18n } = useTranslation('bills');
  const percent = new Intl.NumberFormat(i18n.language, {
    style: 'percent',
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
  });
  return (
    <table className="w-full table-fixed border-collapse">
      <thead className="text-left align-bottom text-[11px] leading-4 text-muted-foreground">
        <tr>
          <th className="truncate pb-1 font-medium">{groupTitle}</th>
          <th className="w-28 pb-1 text-right font-medium">{amountTitle}</th>
          <th className="w-36 pb-1 text-right font-medium">
            {t(forecast ? 'costCalendar.forecastShare' : 'costCalendar.dayShare')}
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ groupKey: { key, desc }, amount }) => (
          <tr key={JSON.stringify([key, desc])} className="border-t border-rule align-top">
            <td className="py-1.5 pr-3">
              <div className="truncate" title={key || desc}>
                {key || desc || '—'}
              </div>
              {key && desc && desc !== key && (
                <div className="truncate text-caption text-muted-foreground" title={desc}>
                  {desc}
                </div>
              )}
            </td>
            <td className="tnum py-1.5 text-right whitespace-nowrap" title={formatCurrency(amount, currency)}>
              {forecast ? (
                <span className="text-expected">{`≈ ${formatCompactCurrency(amount, currency)}`}</span>
              ) : (
                <MoneyFigures text={formatCompactCurrency(amount, currency)} />
              )}
            </td>
            <td className="tnum py-1.5 text-right text-muted-foreground">
              {totalAmount > 0 && amount >= 0 ? percent.format(amount / totalAmount) : '—'}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
