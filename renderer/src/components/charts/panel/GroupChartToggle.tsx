/*
 * Offers bars, a pie or a treemap for a chart of groups, with translated labels, and hands value
 * and callback on to the general toggle.
 */
import { ChartColumn, ChartPie, LayoutGrid } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChartTypeToggle } from './ChartTypeToggle.tsx';

/**
 * `as const` keeps the ids literal, and the type of the choices is derived from them, so an entry
 * added here widens that type as well.
 */
const TYPES = [
  { id: 'bar', icon: ChartColumn, key: 'charts.asBar' },
  { id: 'pie', icon: ChartPie, key: 'charts.asPie' },
  { id: 'treemap', icon: LayoutGrid, key: 'charts.asTreemap' },
] as const;

export type GroupChartType = (typeof TYPES)[number]['id'];

interface GroupChartToggleProps {
  value: GroupChartType;
  onChange: (type: GroupChartType) => void;
  /** The bars stand for periods. */
  overTime?: boolean;
}

/** How a chart of groups and their charge items is drawn. */
export function GroupChartToggle({ overTime = false, ...props }: GroupChartToggleProps) {
  const { t } = useTranslation('bills');
  // The message key is split off, leaving id and icon for the button. Only the bars change their
  // label when they stand for periods.
  const options = TYPES.map(({ key, ...type }) => ({
    ...type,
    label: t(overTime && type.id === 'bar' ? 'charts.trend' : key),
  }));
  return <ChartTypeToggle {...props} options={options} />;
}
