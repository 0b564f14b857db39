import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import type { TrendMetricRef } from '#common/inventoryRecords.ts';
import type { LabelledTrendProps } from './LabelledTrend.tsx';
import { Zone } from './Zone.tsx';

interface TrendZoneProps {
  metrics: List<TrendMetricRef> | undefined;
  accountId: string | undefined;
  mrn: string | undefined;
  Trend: ComponentType<LabelledTrendProps>;
  /** The days that the charts show, unless they are the last seven. */
  sub?: string;
}

/** Every metric that the engine can chart. Without any, or without a resource to ask about, there is no such zone. */
export function TrendZone({ metrics, accountId = '', mrn, Trend, sub }: TrendZoneProps) {
  const { t } = useTranslation('resource');
  if (!mrn || !metrics?.length) return null;
  return (
    <Zone title={t('detail.zoneTrend')} sub={sub ?? t('detail.last7d')}>
      <div className="grid gap-x-8 gap-y-4 @min-[720px]:grid-cols-2">
        {metrics.map(metric => (
          <Trend key={metric.id} accountId={accountId} mrn={mrn} metric={metric} />
        ))}
      </div>
    </Zone>
  );
}
