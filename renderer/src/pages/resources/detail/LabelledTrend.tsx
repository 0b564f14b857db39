import { useTranslation } from 'react-i18next';
import type { TrendMetricRef } from '#common/inventoryRecords.ts';
import { ParallelTrend, type ParallelTrendProps } from './MetricTrend.tsx';

/** What the engine's metric labels are called, and their units where its answer names none. */
export type TrendTexts = Readonly<Record<string, { textKey: string; unit?: string }>>;

export interface LabelledTrendProps {
  accountId: string;
  mrn: string;
  metric: TrendMetricRef;
}

/** The course of a metric that the engine offers; one that is new to us goes by the engine's own name. */
export function LabelledTrend({
  accountId,
  mrn,
  metric,
  texts,
  ...look
}: LabelledTrendProps & { texts: TrendTexts } & Pick<ParallelTrendProps, 'range' | 'unit' | 'perUnit'>) {
  const { t } = useTranslation('resource');
  const known = Object.hasOwn(texts, metric.label) ? texts[metric.label] : undefined;
  const title = t(known?.textKey ?? metric.label, { defaultValue: metric.label });
  return (
    <ParallelTrend
      accountId={accountId}
      mrn={mrn}
      metricId={metric.id}
      name={title}
      title={title}
      usualUnit={known?.unit}
      {...look}
    />
  );
}
