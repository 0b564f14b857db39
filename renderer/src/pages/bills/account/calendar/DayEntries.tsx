import { useTranslation } from 'react-i18next';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import type { DayDetail } from '#page/billParts/calendar/DayDetail.ts';
import { DayPage } from '#page/billParts/calendar/DayPage.tsx';
import { dayCost } from './dayCost.ts';
import { SubscriptionResourceCard } from '#page/billParts/calendar/SubscriptionResourceCard.tsx';
import { useDayEntries } from './useDayEntries.ts';

interface DayEntriesProps extends DayDetail {
  detailed: boolean;
  marked: boolean;
  page: number;
  onPageChange: (page: number) => void;
}

/** The subscriptions that were charged on one day, or are expected to be. */
export function DayEntries({ detailed, marked, page, onPageChange, ...day }: DayEntriesProps) {
  const { t } = useTranslation('bills');
  const { amount, forecast } = dayCost(day.bill, day.metric);
  const { data, cause, refresh } = useDayEntries(day, forecast, page, detailed && !!amount);

  const list = () => {
    if (!amount) return t('costCalendar.noData');
    if (!detailed)
      return t(amount.subscription ? 'costCalendar.subscriptionUnavailable' : 'subscriptionCalendar.emptyDay');
    if (cause) {
      const title = t('common:state.loadFailed');
      return <StatePanel variant="inline" kind="error" title={title} error={cause} onRetry={refresh} />;
    }
    if (!data) return <LoadingState variant="table" label={t('loading')} />;
    if (data.entries?.length) {
      return data.entries.map(entry => <SubscriptionResourceCard key={entry.id} entry={entry} metric={day.metric} />);
    }
    if (forecast) return t('costCalendar.emptySubscriptionForecast');
    const missing = data.dataStatus === 'no_resource_data' && (marked || amount.subscription !== 0);
    return t(missing ? 'subscriptionCalendar.resourcesNotSynced' : 'subscriptionCalendar.emptyDay');
  };

  const total = data?.total ?? 0;
  const count = { value: total, text: t('subscriptionCalendar.count', { count: total }) };
  return (
    <DayPage forecast={forecast} page={page} count={data && !cause ? count : undefined} onPageChange={onPageChange}>
      {forecast && <p className="mb-3 text-caption text-muted-foreground">{t('costCalendar.forecastEvidence')}</p>}
      <div className="flex flex-col gap-3 text-muted-foreground">{list()}</div>
    </DayPage>
  );
}
