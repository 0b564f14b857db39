import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { groupLabel } from '#page/api/groupLabel.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { calendarDayGroupComposition } from './calendarDayGroupComposition.ts';
import { DayAmountTable } from '#page/billParts/calendar/DayAmountTable.tsx';
import { CALENDAR_DAY_PAGE_SIZE, type DayDetail } from '#page/billParts/calendar/DayDetail.ts';
import { DayPage } from '#page/billParts/calendar/DayPage.tsx';
import { dayCost } from './dayCost.ts';
import { useDayGroups } from './useDayGroups.ts';

/** What each group of the view cost on demand on one day. */
export function DayGroups({ date, accountId, request, metric, bill }: DayDetail) {
  const { t } = useTranslation('bills');
  const [page, setPage] = useState(0);
  const { amount, forecast } = dayCost(bill, metric);
  // What is expected stands in the calendar's own answer.
  const posted = useDayGroups(accountId, request, date, !forecast && !!amount);
  const groups = calendarDayGroupComposition(forecast ? bill : (posted.data ?? undefined), metric, forecast);
  const known = !!amount && (forecast || (posted.data !== null && !posted.cause));

  const list = () => {
    if (!amount) return <p className="text-muted-foreground">{t('costCalendar.noData')}</p>;
    if (!forecast && posted.cause) {
      return (
        <StatePanel
          variant="inline"
          kind="error"
          title={t('common:state.loadFailed')}
          error={posted.cause}
          onRetry={posted.refresh}
        />
      );
    }
    if (!forecast && !posted.data) return <LoadingState variant="table" label={t('loading')} />;
    if (!groups.total) return <p className="text-muted-foreground">{t('costCalendar.emptyGroups')}</p>;
    return (
      <DayAmountTable
        nameTitle={groupLabel(request.groupBy)}
        amountTitle={t(`charts.${metric}`)}
        rows={groups.rows
          .slice(page * CALENDAR_DAY_PAGE_SIZE, (page + 1) * CALENDAR_DAY_PAGE_SIZE)
          .map(({ groupKey: { key, desc, name = key }, amount }) => ({
            key: JSON.stringify([key, desc]),
            name: (
              <>
                <div className="truncate" title={name || desc}>
                  {name || desc || '—'}
                </div>
                {key && desc && desc !== key && (
                  <div className="truncate text-caption text-muted-foreground" title={desc}>
                    {desc}
                  </div>
                )}
              </>
            ),
            amount,
          }))}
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
