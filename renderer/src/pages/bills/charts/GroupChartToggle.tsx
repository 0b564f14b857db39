import { ChartColumn, ChartPie, LayoutGrid } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChartTypeToggle } from './ChartTypeToggle.tsx';

const TYPES = [
  { id: 'bar', icon: ChartColumn, key: 'charts.asBar' },
  { id: 'pie', icon: ChartPie, key: 'charts.asPie' },
  { id: 'treemap', icon: LayoutGrid, key: 'charts.asTreemap' },
] as const;

export type GroupChartType = (typeof TYPES)[number]['id'];

interface GroupChartToggleProps {
  value: GroupChartType;
  onChange: (type: GroupChartType) => void;
}

/** How a chart of groups and their charge items is drawn. */
export function GroupChartToggle(props: GroupChartToggleProps) {
  const { t } = useTranslation('bills');
  return <ChartTypeToggle {...props} options={TYPES.map(({ key, ...type }) => ({ ...type, label: t(key) }))} />;
}
