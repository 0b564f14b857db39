import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { NestedTreemap } from '#page/components/charts/NestedTreemap.tsx';
import type { GroupChartType } from '#page/components/charts/panel/GroupChartToggle.tsx';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { CompositionPie } from '../charts/CompositionPie.tsx';
import { TOP_N } from '../charts/compositionGroups.ts';
import { GroupBars } from '../charts/GroupBars.tsx';
import { groupColors } from '../charts/groupColors.ts';
import { idleLabel } from '../groupKeys.ts';

interface ShareChartProps {
  groups: readonly TreemapGroup[];
  type: GroupChartType;
  currency: string;
  metric: Metric;
}

/** How a range's cost divides among its groups. */
export function ShareChart({ groups, type, currency, metric }: ShareChartProps) {
  const { t } = useTranslation('k8s');
  const { colors } = useChartTheme();
  if (type === 'pie') return <CompositionPie groups={groups} currency={currency} metric={metric} />;
  if (type === 'treemap') return <NestedTreemap groups={groups} currency={currency} />;
  const shown = groups.slice(0, TOP_N);
  const names = shown.map(({ name }) => name);
  const fills = groupColors(names, idleLabel(t), colors);
  return (
    <GroupBars
      bars={shown.map(({ name, total }, index) => ({ name, value: total, color: fills[index]! }))}
      currency={currency}
    />
  );
}
