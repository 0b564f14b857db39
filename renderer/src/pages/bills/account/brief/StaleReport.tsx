import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ReportParams, ReportView } from '#bridge/reports.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { useSave } from '#page/components/useSave.ts';
import { OUR_YEARS } from '#page/components/longDates.ts';

interface StaleReportProps {
  report: ReportView;
  params: ReportParams;
  onRefreshed: (report: ReportView) => void;
}

/** Says that the analysed evidence is older than the bills, and renews it. */
export function StaleReport({ report: { latestSyncAt, meta }, params, onRefreshed }: StaleReportProps) {
  const { t, i18n } = useTranslation('bills');
  const { save: refresh, saving } = useSave(async () => onRefreshed(await window.qan.reports.refresh(params)), {
    failed: t('common:state.loadFailed'),
  });
  const time = (at: string | undefined) => {
    const date = new Date(at ?? '');
    return Number.isNaN(date.getTime()) ? '—' : date.toLocaleString(i18n.language, OUR_YEARS);
  };
  return (
    <output className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-warning/30 bg-warning/8 px-4 py-2">
      <span className="min-w-0 flex-1">
        {/* oxlint-disable-next-line unicorn/no-thenable -- a text's placeholder */}
        {t('billOverview.stale', { now: time(latestSyncAt), then: time(meta.syncAt) })}
      </span>
      <Button variant="outline" size="sm" disabled={saving} onClick={() => void refresh()}>
        <RefreshCw aria-hidden className={cn(saving && 'motion-safe:animate-spin')} />
        {t('billOverview.refresh')}
      </Button>
    </output>
  );
}
