/*
 * Offers bars or lines for a trend by adding icons and translated labels to the general chart type
 * toggle.
 */
import { ChartColumn, ChartLine } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChartTypeToggle } from '#page/components/charts/panel/ChartTypeToggle.tsx';
import type { TrendChartType } from './K8sTrendStacked.tsx';

interface TrendTypeToggleProps {
  value: TrendChartType;
  onChange: (type: TrendChartType) => void;
}

/** How a trend is drawn. */
export function TrendTypeToggle(props: TrendTypeToggleProps) {
  const { t } = useTranslation('k8s');
  // The ids are the values of `TrendChartType` that `onChange` reports; `as const` keeps them from
  // widening to plain strings.
  const options = [
    { id: 'bar', icon: ChartColumn, label: t('charts.asBar') },
    { id: 'line', icon: ChartLine, label: t('charts.asLine') },
  ] as const;
  return <ChartTypeToggle {...props} options={options} />;
}
