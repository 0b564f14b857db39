/*
 * Offers a choice between the payment and the invoice amount; the caller holds the value.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';

/**
 * The toolbar takes this pair as one prop and spreads it into the switch.
 */
export interface MetricChoice {
  value: Metric;
  onChange: (metric: Metric) => void;
}

/**
 * Gives the order of the segments; each name is also a translation key under `charts`.
 */
export const METRICS: readonly Metric[] = ['payment', 'invoice'];

/** Which of a bill's two amounts a view shows. */
export function BillMetricSwitch({ value, onChange }: MetricChoice) {
  const { t } = useTranslation('bills');
  return (
    <SegmentedSwitch
      value={value}
      onChange={onChange}
      options={METRICS.map(metric => ({ value: metric, label: t(`charts.${metric}`) }))}
      ariaLabel={`${t('charts.payment')} / ${t('charts.invoice')}`}
      className="flex h-9 max-sm:w-full"
      optionClassName="h-full max-sm:flex-1"
    />
  );
}
