import { ChevronLeft, ChevronRight, RefreshCw } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { BillFilters, Metric, TimePeriod } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { mergeIncludesWithGroup } from '#page/api/mergeIncludesWithGroup.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { useToast } from '#page/components/useToast.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';
import { type AnomalyEntry, type AnomalyExtData, filterKeyOf } from '../days/buildAnomalyExtData.ts';
import { nothingFlagged } from '../nothingFlagged.ts';
import type { AnomalyCauseContext } from '../report/AnomalyCauseContext.ts';
import { AnomalyRootCauseModal } from '../report/AnomalyRootCauseModal.tsx';
import { AnomalyDetailModal } from './AnomalyDetailModal.tsx';
import { AnomalyRow } from './AnomalyRow.tsx';
import { anomalyRows } from './anomalyRows.ts';
import type { AnomalyViewScope } from './AnomalyViewScope.ts';

const PAGE_SIZE = 10;

interface AnomalyTableProps extends BillFilters {
  account?: ProvAccount | undefined;
  scope?: AnomalyViewScope | undefined;
  data: AnomalyExtData;
  timePeriod: TimePeriod;
  chargeType: ChargeType;
  billType: Metric;
  /** Of days that name none. */
  currency: string;
  onRefresh: () => Promise<unknown>;
  refreshing: boolean;
}

/** The days of a bucket. Each opens its explanation. */
export function AnomalyTable(props: AnomalyTableProps) {
  const { data, timePeriod, chargeType, billType, currency, onRefresh, refreshing } = props;
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(640);
  const [showAll, setShowAll] = useState(false);
  const [stored, setPage] = useKeyedState(JSON.stringify([billType, chargeType, data.groupKey.key, showAll]), 0);
  const rows = useMemo(
    () => anomalyRows(data.anomalies, chargeType, billType, showAll),
    [data, chargeType, billType, showAll],
  );
  const pages = Math.max(1, Math.ceil(rows.length / PAGE_SIZE));
  const page = Math.min(stored, pages - 1);
  const { actions, dialogs } = useDayActions(props);

  const headCell =
    'h-7 px-3 py-1 align-bottom text-[11px] font-medium tracking-[0.04em] text-muted-foreground uppercase';
  return (
    <section ref={ref} className="overflow-clip rounded-card border border-border bg-card">
      <div className="flex h-10 items-center justify-between border-b border-rule px-3">
        <RefreshButton onRefresh={onRefresh} refreshing={refreshing} />
        <label className="flex items-center gap-2 text-caption text-muted-on-shell">
          {t('anomaly.showAllDays')}
          <Switch size="sm" checked={showAll} onCheckedChange={setShowAll} />
        </label>
      </div>
      {rows.length === 0 ? (
        <p className="px-4 py-8 text-center text-muted-foreground">
          {t(
            showAll
              ? 'anomaly.noData'
              : nothingFlagged(
                  timePeriod,
                  data.anomalies.map(({ bill }) => bill),
                ),
          )}
        </p>
      ) : (
        <div className="overflow-x-auto">
          <table className="w-full border-collapse">
            <thead>
              <tr>
                <th className={cn(headCell, 'pl-4 text-left')}>{t('anomaly.colPeriod')}</th>
                <th className={cn(headCell, 'text-right', compact ? 'w-[148px]' : 'w-[172px]')}>
                  {t(`usage.${billType}`)}
                </th>
                <th className={cn(headCell, 'w-[82px] pr-4 pl-0 text-right')}>{t('anomaly.colTools')}</th>
              </tr>
            </thead>
            <tbody>
              {rows.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE).map(entry => (
                <AnomalyRow
                  key={entry.bill.timestamp}
                  entry={entry}
                  chargeType={chargeType}
                  billType={billType}
                  currency={currency}
                  showStatus={showAll}
                  {...actions}
                />
              ))}
            </tbody>
          </table>
        </div>
      )}
      {rows.length > PAGE_SIZE && (
        <div className="flex h-10 items-center justify-end gap-1 border-t border-rule px-3 text-muted-foreground">
          <span className="tnum mr-1">{`${page + 1} / ${pages}`}</span>
          <IconButton label={t('common:table.prev')} disabled={page === 0} onClick={() => setPage(page - 1)}>
            <ChevronLeft aria-hidden />
          </IconButton>
          <IconButton label={t('common:table.next')} disabled={page === pages - 1} onClick={() => setPage(page + 1)}>
            <ChevronRight aria-hidden />
          </IconButton>
        </div>
      )}
      {dialogs}
    </section>
  );
}

function RefreshButton({ onRefresh, refreshing }: Pick<AnomalyTableProps, 'onRefresh' | 'refreshing'>) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const [asked, setAsked] = useState(false);
  const spinning = asked || refreshing;
  const refresh = async () => {
    setAsked(true);
    try {
      await onRefresh();
      toast.success(t('groupTable.refreshSuccess'));
    } catch {
      toast.error(t('groupTable.refreshFailed'));
    } finally {
      setAsked(false);
    }
  };
  return (
    <IconButton label={t('common:action.refresh')} disabled={spinning} onClick={() => void refresh()}>
      <RefreshCw aria-hidden className={cn(spinning && 'motion-safe:animate-spin')} />
    </IconButton>
  );
}

/** What can be done with a day, and the dialogs that this opens. */
function useDayActions({ account, scope, data, chargeType, billType, currency, ...filters }: AnomalyTableProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { filterDimensions, filterTags } = filters;
  // A day's dialogs end with the bucket whose day it is.
  const bucket = JSON.stringify([data.groupBy, data.groupKey.key]);
  const [reported, setReported] = useKeyedState<AnomalyEntry | undefined>(bucket, undefined);
  const [reportOpen, setReportOpen] = useKeyedState(bucket, false);
  const [detail, setDetail] = useKeyedState<AnomalyEntry | null>(bucket, null);
  const closeDetail = () => setDetail(null);

  const groupKey = filterKeyOf(data.groupKey);
  const ctx: AnomalyCauseContext = scope?.causeCtx(data, billType) ?? {
    accountId: account?.id ?? '',
    granularity: 'daily',
    groupBy: data.groupBy,
    groupKey: groupKey ?? '',
    billType,
    currency,
    // What is asked or sent without a key is of the whole: only a filter makes it that of the group that has no name.
    billIncludes:
      groupKey === ''
        ? mergeIncludesWithGroup(filterDimensions, filterTags, data.groupBy, groupKey)
        : buildBillIncludes(filterDimensions, filterTags),
  };

  const onSend = async (entry: AnomalyEntry, channelId: string) => {
    if (scope) return scope.send(data, entry, billType, channelId);
    const day = entry.bill.timestamp;
    const request = {
      webhookId: channelId,
      granularity: 'daily',
      groupBy: data.groupBy,
      groupKey: data.groupKey.key,
      billType,
      timePeriod: { start: day, end: day },
      toCurrency: currency,
      includes: ctx.billIncludes,
    } as const;
    const answer = await BillsService.notifyABillAnomaly(account?.id ?? '', request, rbacAccessId);
    if (answer.code !== 0) throw new Error(answer.error?.message || t('anomaly.sendFailed'));
    return undefined;
  };

  const shown = { data, chargeType, billType };
  return {
    actions: {
      onReport: (entry: AnomalyEntry) => {
        setReported(entry);
        setReportOpen(true);
      },
      onDetail: setDetail,
      onSend,
      menuExtra: scope?.rowMenuExtra,
    },
    dialogs: (
      <>
        <AnomalyRootCauseModal
          open={reportOpen}
          anomaly={reported?.bill}
          ctx={ctx}
          onClose={() => setReportOpen(false)}
          onViewDetail={() => {
            setReportOpen(false);
            setDetail(reported ?? null);
          }}
        />
        {scope?.renderDetail({ ...shown, row: detail, onClose: closeDetail })}
        {!scope && account && (
          <AnomalyDetailModal
            account={account}
            {...shown}
            currency={currency}
            row={detail}
            filterDimensions={filterDimensions}
            filterTags={filterTags}
            onClose={closeDetail}
          />
        )}
      </>
    ),
  };
}
