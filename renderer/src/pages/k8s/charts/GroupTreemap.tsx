/*
 * Passes groups on to the nested treemap, together with colours from the theme's set for areas.
 */
import { useTranslation } from 'react-i18next';
import { NestedTreemap } from '#page/components/charts/NestedTreemap.tsx';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { idleLabel } from '../groupKeys.ts';
import { groupColors } from './groupColors.ts';

/** Groups as areas, in the colours that they have in the other charts. */
export function GroupTreemap({ groups, currency }: { groups: readonly TreemapGroup[]; currency: string }) {
  const { t } = useTranslation('k8s');
  const { areaColors } = useChartTheme();
  // Colours go by position in this list, spare capacity apart, so the order of `groups` decides
  // which group gets which.
  const names = groups.map(({ name }) => name);
  return <NestedTreemap groups={groups} currency={currency} colors={groupColors(names, idleLabel(t), areaColors)} />;
}
