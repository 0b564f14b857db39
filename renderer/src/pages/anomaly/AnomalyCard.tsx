import { CircleQuestionMark, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AnomalyDay, Metric, TimePeriod } from '#common/billRecords.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { Card } from '#page/components/Card.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { CardScrollList } from '#page/components/CardScrollList.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { nothingFlagged } from './nothingFlagged.ts';
import type { AnomalyCauseContext } from './report/AnomalyCauseContext.ts';
import { AnomalyRootCauseModal } from './report/AnomalyRootCauseModal.tsx';

interface AnomalyCardProps {
  anomalies: readonly AnomalyDay[];
  /** The first and last day that were judged. */
  timePeriod: TimePeriod;
  metric?: Metric;
  loading: boolean;
  error: string | null;
  /** Of the whole view, without a group. */
  ctx: AnomalyCauseContext;
}

/** The flagged days of the bill on show, each a press away from its explanation. */
export function AnomalyCard({ anomalies, timePeriod, metric = 'payment', loading, error, ctx }: AnomalyCardProps) {
  const { t } = useTranslation('bills');
  const [selected, setSelected] = useState<AnomalyDay>();
  const flagged = anomalies.filter(day => isFlagged(day, metric));
  return (
    <Card className="gap-0 overflow-hidden py-0">
      <CardHeading
        title={t('anomaly.tabDiagnosis')}
        icon={<TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />}
      >
        {flagged.length > 0 && (
          <span className="tnum ml-auto shrink-0 text-caption font-medium text-warning">
            {t('anomaly.flaggedCount', { count: flagged.length })}
          </span>
        )}
      </CardHeading>
      {loading ? (
        <LoadingState variant="table" label={t('loading')} />
      ) : error ? (
        <FailureText className="px-4 py-3">{error}</FailureText>
      ) : flagged.length === 0 ? (
        <p className="px-4 py-3 text-muted-foreground">{t(nothingFlagged(timePeriod, anomalies))}</p>
      ) : (
        <CardScrollList>
          {flagged.map(day => (
            <FlaggedDay
              key={day.timestamp}
              day={day}
              currency={day.currency || ctx.currency}
              metric={metric}
              onSelect={() => setSelected(day)}
            />
          ))}
        </CardScrollList>
      )}
      <AnomalyRootCauseModal
        open={selected !== undefined}
        anomaly={selected}
        ctx={{ ...ctx, billType: metric }}
        onClose={() => setSelected(undefined)}
      />
    </Card>
  );
}

function isFlagged({ anomaly }: AnomalyDay, metric: Metric): boolean {
  // Older engines judge payments alone.
  const ranges = anomaly?.[metric] as Partial<AnomalyDay['anomaly'][Metric]> | undefined;
  return Boolean(ranges?.onDemand?.range.isAnomaly || ranges?.subscription?.range.isAnomaly);
}

interface FlaggedDayProps {
  day: AnomalyDay;
  currency: string;
  metric: Metric;
  onSelect: () => void;
}

function FlaggedDay({ day, currency, metric, onSelect }: FlaggedDayProps) {
  const { t } = useTranslation('bills');
  const { timestamp } = day;
  const { curr, prev } = day[metric];
  return (
    <button
      type="button"
      title={t('anomaly.title')}
      className="group flex h-9 w-full items-center gap-2 border-b border-rule px-4 text-left transition-colors duration-150 last:border-b-0 hover:bg-accent"
      onClick={onSelect}
    >
      <CircleQuestionMark
        aria-hidden
        className="size-3.5 shrink-0 text-warning transition-transform duration-150 group-hover:scale-115"
      />
      <span className="tnum flex min-w-0 flex-1 items-center gap-1.5 text-body">
        <span className="truncate">{timestamp}</span>
        <TriangleAlert aria-hidden className="size-3 shrink-0 text-warning" />
      </span>
      <DeltaMoney curr={curr.total} prev={prev.total} currency={currency} compactAmounts />
      {metric === 'payment' ? (
        <MoneyAmount value={curr.total} currency={currency} compactAmounts />
      ) : (
        <span title={formatCurrency(curr.total, currency)} className="tnum text-body font-medium">
          {formatCompactCurrency(curr.total, currency)}
        </span>
      )}
    </button>
  );
}
