import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import { type MetricChoice, METRICS } from '../controls/BillMetricSwitch.tsx';

export function MetricToggle({ value, onChange }: MetricChoice) {
  const { t } = useTranslation('bills');
  return (
    <Tabs value={value} onValueChange={metric => onChange(metric as Metric)}>
      <TabsList variant="segmented" aria-label={t('chargeItem.metricLabel')} className="h-9">
        {METRICS.map(metric => (
          <TabsTrigger key={metric} value={metric} className="h-full">
            {t(`chargeItem.${metric}`)}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
