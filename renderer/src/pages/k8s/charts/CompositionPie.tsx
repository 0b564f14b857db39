/*
 * Turns groups into the entries of a nested pie. Small groups are folded first, then names,
 * colours and legend are all derived from that folded list, so that they agree by position. The
 * parts of a group take the colour of their group, and the lower opacity of the outer ring tells
 * the two apart.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { NestedPie } from '#page/components/charts/NestedPie.tsx';
import { foldGroups, type TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { idleLabel } from '../groupKeys.ts';
import { groupColors } from './groupColors.ts';

interface CompositionPieProps {
  groups: readonly TreemapGroup[];
  currency: string;
  metric: Metric;
}

/** Groups in the inner ring, and what each consists of around it. */
export function CompositionPie({ groups, currency, metric }: CompositionPieProps) {
  const { t } = useTranslation('k8s');
  const { colors } = useChartTheme();
  const shown = foldGroups(groups, t('charts.others'));
  const names = shown.map(({ name }) => name);
  // One colour for each name in the same order, which is why `fills[index]` below can't be
  // undefined.
  const fills = groupColors(names, idleLabel(t), colors);
  const entries = shown.map(({ name, total, items }, index) => {
    const fill = fills[index]!;
    return { name, value: total, fill, items: items.map(item => ({ name: item.name, value: item.value, fill })) };
  });
  return (
    <NestedPie
      groups={entries}
      outerOpacity={0.7}
      metric={metric}
      currency={currency}
      legends={[
        { items: entries.map(({ name, value, fill }, index) => ({ key: `${index}`, name, value, color: fill })) },
      ]}
    />
  );
}
