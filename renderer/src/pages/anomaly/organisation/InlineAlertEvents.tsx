import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Badge } from '#page/components/Badge.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { newestEvents } from '../subscriptions/newestEvents.ts';

/** What was sent last for a subscription. */
export function InlineAlertEvents({ domainId, subscriptionId }: { domainId: string; subscriptionId: string }) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { data, loading, cause, refresh } = useAsyncData(
    () => BillsService.listUBillAnomalyAlertEvents(domainId, subscriptionId, newestEvents(1), rbacAccessId),
    [domainId, subscriptionId, rbacAccessId],
    { name: qk.anomaly.eventsUBill() },
  );
  if (loading) return <LoadingState variant="inline" label={t('loading')} />;
  const failure = cause !== null && <RefreshStatus error={cause} onRetry={refresh} />;
  if (!data) return failure;
  const events = data.data?.list ?? [];
  return (
    <ul>
      {failure && <li>{failure}</li>}
      {events.length === 0 && <li className="text-caption text-muted-foreground">{t('anomaly.eventsEmpty')}</li>}
      {events.map(({ id, alertedAt, month, groupKey, success }) => (
        <li key={id} className="flex items-center justify-between gap-3 border-t border-rule py-1.5 first:border-t-0">
          <span className="min-w-0">
            <span className="tnum block font-medium">{alertedAt || month}</span>
            {groupKey && <span className="block truncate text-caption text-muted-foreground">{groupKey}</span>}
          </span>
          <Badge variant={success ? 'success' : 'destructive'}>
            {t(success ? 'anomaly.eventOk' : 'anomaly.eventFailed')}
          </Badge>
        </li>
      ))}
    </ul>
  );
}
