import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { ReadResult } from '#page/api/useRead.ts';
import { BillCard } from '#page/billParts/cards/BillCard.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { AnomalyChart, type AnomalyExtData } from '#page/pages/anomaly/index.ts';

/** The parts of a brief's anomalies, with their names. */
export const ANOMALY_PARTS = [
  ['onDemand', 'anomaly.chargeOnDemand'],
  ['subscription', 'anomaly.chargeSubscription'],
] as const;

interface AnomalyChartCardProps {
  part: (typeof ANOMALY_PARTS)[number];
  data: AnomalyExtData | null | undefined;
  /** Where the data comes from. */
  read: Pick<ReadResult<unknown>, 'loading' | 'refreshing' | 'cause' | 'refresh'>;
  metric: Metric;
  currency: string;
  /** What its thresholds are in. */
  ownCurrency?: string | undefined;
  /** Said where there is nothing to judge. */
  empty: string;
}

/** What each day cost against what was expected of it. */
export function AnomalyChartCard({
  part: [chargeType, name],
  data,
  read,
  metric,
  currency,
  ownCurrency,
  empty,
}: AnomalyChartCardProps) {
  const { t } = useTranslation('bills');
  const title = t('billOverview.briefView.anomalyChargeTitle', { charge: t(name) });
  if (data?.anomalies.some(({ bill }) => !bill.noData)) {
    return (
      <AnomalyChart
        compact
        title={title}
        data={data}
        chargeType={chargeType}
        billType={metric}
        currency={currency}
        ownCurrency={ownCurrency}
        headerClassName="bg-warning/8"
      />
    );
  }
  function note() {
    if (read.loading) return <Skeleton className="h-3 w-1/2" />;
    if (read.cause) return <RefreshStatus refreshing={read.refreshing} error={read.cause} onRetry={read.refresh} />;
    return empty;
  }
  return (
    <BillCard title={title} className="h-[285px]">
      <div
        aria-busy={read.loading}
        className="flex flex-1 items-center justify-center px-6 pb-8 text-center text-muted-foreground"
      >
        {note()}
      </div>
    </BillCard>
  );
}
