import { CircleQuestionMark, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { UBillAnomalyDay } from '#page/api/organisationCalls.ts';
import { Card } from '#page/components/Card.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { nothingFlagged } from '#page/pages/anomaly/index.ts';
import { flaggedDays } from './flaggedDays.ts';

interface AllocationAnomalyListProps {
  rows: readonly UBillAnomalyDay[];
  metric: Metric;
  currency: string;
  start: string;
  end: string;
  loading: boolean;
  error: string | null;
  /** Some account reports days. */
  hasDaily: boolean;
  onRetry: () => unknown;
  /** Leads to the diagnosis. */
  onOpen: () => void;
}

/** The days of a period on which more was borne than expected, the latest first. */
export function AllocationAnomalyList(props: AllocationAnomalyListProps) {
  const { rows, metric, currency, start, end, loading, error, hasDaily, onRetry, onOpen } = props;
  const { t } = useTranslation(['bills', 'common']);
  const flagged = flaggedDays(rows, metric, start, end);

  function body() {
    if (loading) return <Note busy>{t('loading')}</Note>;
    if (error) {
      return (
        <div role="alert" title={error} className="flex justify-between gap-3 px-4 py-3 text-destructive">
          {t('common:state.loadFailed')}
          <button type="button" className="rounded font-medium hover:underline" onClick={() => void onRetry()}>
            {t('common:queryError.retry')}
          </button>
        </div>
      );
    }
    if (!hasDaily) return <Note>{t('aggregateBrief.noDailyAnomaly')}</Note>;
    if (flagged.length === 0) return <Note>{t(nothingFlagged({ start, end }, rows))}</Note>;
    return (
      <ul className="min-h-0 overflow-y-auto">
        {flagged.map(day => {
          const { curr, prev } = day[metric];
          return (
            <li key={day.timestamp} className="border-b border-rule last:border-b-0">
              <button
                type="button"
                aria-label={`${day.timestamp} ${t('anomaly.tabDiagnosis')}`}
                className="flex h-9 w-full items-center gap-2 px-4 text-left transition-colors duration-150 hover:bg-accent/50 focus-visible:-outline-offset-2"
                onClick={onOpen}
              >
                <CircleQuestionMark aria-hidden className="size-4 shrink-0 text-warning" />
                <span className="tnum">{day.timestamp}</span>
                <TriangleAlert aria-hidden className="size-3 shrink-0 text-warning" />
                <span className="ml-auto">
                  <DeltaMoney curr={curr.total} prev={prev.total} currency={currency} compactAmounts />
                </span>
                <span className="min-w-14 text-right font-medium">
                  <BriefMoney amount={curr.total} currency={currency} />
                </span>
              </button>
            </li>
          );
        })}
      </ul>
    );
  }
  return (
    <Card className="min-h-[260px] gap-0 py-0">
      <CardHeading
        title={t('anomaly.tabDiagnosis')}
        icon={<TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />}
      >
        {!loading && !error && flagged.length > 0 && (
          <span className="ml-auto text-caption whitespace-nowrap text-warning">
            {t('anomaly.flaggedCount', { count: flagged.length })}
          </span>
        )}
      </CardHeading>
      {body()}
    </Card>
  );
}

const Note = ({ busy, children }: { busy?: boolean; children: string }) => (
  <p aria-busy={busy} className="px-4 py-3 text-muted-foreground">
    {children}
  </p>
);
