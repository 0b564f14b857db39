import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { hasCosts } from '../aggregate/billRows.ts';
import type { Granularity, ResourceBillSummary } from '#common/billRecords.ts';
import { supportsDailyCostData } from '#common/estimates.ts';
import type { RequestSegment } from '#common/segments.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useToday } from '#page/components/useToday.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { RBillHistoryStackedBarChart } from './RBillHistoryStackedBarChart.tsx';
import { RBillHistoryTable } from './RBillHistoryTable.tsx';
import { type ReadBorne, readBorneHistory, readResourceHistory, type ResourceHistory } from './readResourceHistory.ts';
import { ResourceCard } from './ResourceCard.tsx';

interface ResourceHistoryModalProps {
  accountId: string;
  summary: ResourceBillSummary | null | undefined;
  /** The month or day of the bill around the resource. */
  billMonth: string;
  /** The range that the view around shows. */
  range?: RequestSegment | undefined;
  currency: string;
  /** Where only a part of the resource is borne: by whom, and how to ask for it. */
  borne?: { by: string; read: ReadBorne } | undefined;
  open: boolean;
  onClose: () => void;
}

const NO_HISTORY: ResourceHistory = { rows: [], metrics: [] };

/** What a resource has cost from month to month or day to day. */
export function ResourceHistoryModal({
  accountId,
  summary,
  billMonth,
  range,
  currency,
  borne,
  open,
  onClose,
}: ResourceHistoryModalProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const [hideZero, setHideZero] = useState(true);

  // Each opening starts with the view that suits the range.
  const firstView: Granularity = range?.granularity === 'daily' ? 'daily' : 'monthly';
  const [view, setView] = useState(firstView);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setView(firstView);
  }

  const mrn = summary?.mrn ?? '';
  const askedCurrency = summary?.currency || currency;
  const today = useToday();
  const month = billMonth || summary?.timestamp || '';
  const { data, loading, error, refresh } = useAsyncData(
    ({ signal }) =>
      borne
        ? readBorneHistory({ view, billMonth: month, today }, borne.read, signal)
        : readResourceHistory({
            accountId,
            mrn,
            currency: askedCurrency,
            view,
            billMonth: month,
            range,
            rbacAccessId,
            today,
          }),
    // oxlint-disable-next-line react/exhaustive-deps -- who bears the part stands for the way to ask for it
    [accountId, mrn, askedCurrency, view, month, range, rbacAccessId, today, borne?.by],
    { enabled: open && mrn !== '' },
  );
  const { rows, metrics } = data ?? NO_HISTORY;
  const shownRows = useMemo(() => (hideZero ? rows.filter(hasCosts) : rows), [rows, hideZero]);
  const billCurrency = rows[0]?.currency || askedCurrency;
  const nothing = () => {
    if (!mrn) return t('detail.noMrn');
    const isKnown = view === 'monthly' || supportsDailyCostData(summary?.accountType);
    return t(isKnown ? 'detail.noHistory' : 'billOverview.monthlyOnly.dailyUnavailable');
  };

  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined} className="h-[min(92vh,780px)] max-w-[1000px]">
        <DialogHeader className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <DialogTitle>{t('detail.resourceHistory')}</DialogTitle>
          <SegmentedSwitch
            value={view}
            onChange={setView}
            options={[
              { value: 'monthly', label: t('toolbox.viewHistory') },
              { value: 'daily', label: t('toolbox.viewSdb') },
            ]}
            ariaLabel={t('detail.view')}
          />
        </DialogHeader>
        <DialogBody className="flex flex-col gap-4">
          <ResourceCard summary={summary} bill={rows[0]} />
          {metrics.length > 0 && (
            <div className="h-[300px] shrink-0">
              <RBillHistoryStackedBarChart
                metrics={metrics}
                currency={billCurrency}
                granularity={view}
                history={rows}
                highlight={range}
              />
            </div>
          )}
          <div>
            <label className="mb-2 flex w-fit items-center gap-2 text-caption text-muted-foreground">
              <Switch checked={hideZero} onCheckedChange={setHideZero} />
              {t('detail.ignoreZero')}
            </label>
            <RBillHistoryTable
              history={shownRows}
              currency={billCurrency}
              view={view}
              loading={loading}
              error={error}
              onRetry={refresh}
              emptyMessage={nothing()}
            />
          </div>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
