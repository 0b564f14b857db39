import { useState } from 'react';
import { SegToggle } from '../statistics/SegToggle.tsx';
import { MergedTrend } from './MetricTrend.tsx';
import { TrendEmpty } from './trendStates.tsx';

interface ChosenTrendProps {
  accountId: string;
  mrn: string;
  /** The engine's metrics, by the short names of the options. */
  ids: Record<string, string>;
  /** In percent. The line has the label's name unless it has its own. */
  options: readonly { value: string; label: string; name?: string }[];
}

/** How one of a resource's figures went over the last days. */
export function ChosenTrend({ accountId, mrn, ids, options }: ChosenTrendProps) {
  const [chosen, setChosen] = useState('');
  const offered = options.filter(({ value }) => ids[value]);
  const shown = offered.find(({ value }) => value === chosen) ?? offered[0];
  if (!shown) return <TrendEmpty />;
  const { value, label, name = label } = shown;
  return (
    <div className="flex flex-col items-start gap-2">
      <SegToggle value={value} onChange={setChosen} options={offered} />
      <MergedTrend accountId={accountId} mrn={mrn} metricId={ids[value]!} name={name} unit="%" />
    </div>
  );
}
