import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AnomalyAlertEvent, AnomalySubscription } from '#page/api/anomalySubscription.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { EVENTS_PAGE, newestEvents } from './newestEvents.ts';

interface AnomalyAlertEventsDialogProps {
  accountId: string;
  subscription: AnomalySubscription | undefined;
  onClose: () => void;
}

/** What the engine has sent for a subscription. */
export function AnomalyAlertEventsDialog({ accountId, subscription, onClose }: AnomalyAlertEventsDialogProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const id = subscription?.id ?? '';
  const [page, setPage] = useKeyedState(id, 1);
  const { data, loading, refreshing, cause, refresh } = useAsyncData(
    () => BillsService.listABillAnomalyAlertEventsABill(accountId, id, newestEvents(page), rbacAccessId),
    [accountId, id, page, rbacAccessId],
    { enabled: id !== '', name: qk.anomaly.eventsABill() },
  );
  if (!subscription) return null;
  const events = data?.data?.list ?? [];
  const pages = Math.max(1, Math.ceil((data?.data?.total ?? 0) / EVENTS_PAGE));
  const busy = loading || refreshing;

  const body = () => {
    if (loading) return <LoadingState label={t('loading')} />;
    if (!data) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (events.length === 0) {
      return <p className="py-10 text-center text-muted-foreground">{t('anomaly.eventsEmpty')}</p>;
    }
    return <EventTable events={events} />;
  };
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-[640px]">
        <DialogHeader>
          <div className="flex items-center gap-1">
            <DialogTitle>{t('anomaly.eventLogs')}</DialogTitle>
            <IconButton label={t('table.reset')} disabled={busy} onClick={() => void refresh()}>
              <RefreshCw aria-hidden className={cn(busy && 'motion-safe:animate-spin')} />
            </IconButton>
          </div>
          <DialogDescription className="mt-0">
            {subscription.title || subscription.webhook?.name || subscription.id}
          </DialogDescription>
        </DialogHeader>
        <DialogBody>
          {data && cause !== null && <RefreshStatus error={cause} onRetry={refresh} />}
          {body()}
          {pages > 1 && (
            <div className="mt-3 flex items-center justify-end gap-2">
              <span className="tnum text-muted-foreground">{`${page} / ${pages}`}</span>
              <Button
                variant="secondary"
                size="sm"
                aria-label={t('common:table.prev')}
                disabled={page === 1}
                onClick={() => setPage(page - 1)}
              >
                {'‹'}
              </Button>
              <Button
                variant="secondary"
                size="sm"
                aria-label={t('common:table.next')}
                disabled={page === pages}
                onClick={() => setPage(page + 1)}
              >
                {'›'}
              </Button>
            </div>
          )}
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}

function EventTable({ events }: { events: readonly AnomalyAlertEvent[] }) {
  const { t } = useTranslation('bills');
  const columns = ['eventSentAt', 'eventMonth', 'group', 'status'];
  return (
    <table className="w-full border-collapse">
      <thead>
        <tr>
          {columns.map(name => (
            <th
              key={name}
              className="h-7 pr-3 text-left text-[11px] font-medium tracking-[0.04em] text-muted-foreground uppercase"
            >
              {t(`anomaly.${name}`)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {events.map(({ id, alertedAt, month, groupKey, success }) => (
          <tr key={id} className="h-9 border-t border-rule">
            <td className="tnum pr-3 whitespace-nowrap">{alertedAt || '—'}</td>
            <td className="tnum pr-3">{month || '—'}</td>
            <td className="max-w-[180px] truncate pr-3" title={groupKey}>
              {groupKey || '—'}
            </td>
            <td>
              <Badge variant={success ? 'success' : 'destructive'}>
                {t(success ? 'anomaly.eventOk' : 'anomaly.eventFailed')}
              </Badge>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
