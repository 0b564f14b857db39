import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';

export interface MetricChoice {
  value: Metric;
  onChange: (metric: Metric) => void;
}

export const METRICS: readonly Metric[] = ['payment', 'invoice'];

/** Which of a bill's two amounts a view shows. */
export function BillMetricSwitch({ value, onChange }: MetricChoice) {
  const { t } = useTranslation('bills');
  return (
    <Tabs value={value} onValueChange={next => onChange(next as Metric)}>
      <TabsList
        variant="segmented"
        aria-label={`${t('charts.payment')} / ${t('charts.invoice')}`}
        className="flex h-9 max-sm:w-full"
      >
        {METRICS.map(metric => (
          <TabsTrigger key={metric} value={metric} className="h-full max-sm:flex-1">
            {t(`charts.${metric}`)}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
