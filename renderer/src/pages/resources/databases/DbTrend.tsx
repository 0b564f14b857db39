import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MergedTrend } from '../detail/MetricTrend.tsx';
import { TrendEmpty } from '../detail/trendStates.tsx';
import { SegToggle } from '../statistics/SegToggle.tsx';

interface DbTrendProps {
  accountId: string;
  mrn: string;
  /** The engine's metrics, by "cpu", "mem" and "storage". */
  ids: Record<string, string>;
}

/** How one of the database's figures went over the last days. */
export function DbTrend({ accountId, mrn, ids }: DbTrendProps) {
  const { t } = useTranslation('resource');
  const [chosen, setChosen] = useState('cpu');
  const options = [
    { value: 'cpu', label: t('detail.trendCpu') },
    { value: 'mem', label: t('detail.trendMem') },
    { value: 'storage', label: t('detail.trendStorage') },
  ].filter(({ value }) => ids[value]);
  const shown = options.find(({ value }) => value === chosen) ?? options[0];
  if (!shown) return <TrendEmpty />;
  return (
    <div className="flex flex-col items-start gap-2">
      <SegToggle value={shown.value} onChange={setChosen} options={options} />
      <MergedTrend accountId={accountId} mrn={mrn} metricId={ids[shown.value]!} name={shown.label} unit="%" />
    </div>
  );
}
