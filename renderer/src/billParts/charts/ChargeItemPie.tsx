/*
 * Prepares a two-ring pie and its two legends. Groups are folded first and coloured by position,
 * while items are coloured by their rank across all groups, so an item keeps its colour wherever
 * it appears.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { foldGroups, MAX_GROUPS } from '#page/components/charts/treemapTree.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { ChartGroup, ChartItem } from './chartGroups.ts';
import { NestedPie } from '#page/components/charts/NestedPie.tsx';

/**
 * Also the props of ChargeItemBars. The order of ranked decides the colours in both charts.
 */
export interface ChargeItemShares {
  groups: readonly ChartGroup[];
  ranked: readonly ChartItem[];
  currency: string;
}

/** Groups in the inner ring, and what each consists of beside it in the outer one. */
export function ChargeItemPie({
  groups,
  ranked,
  currency,
  metric,
  itemsTitle,
}: ChargeItemShares & { metric: Metric; itemsTitle?: string | undefined }) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const colorAt = (index: number) => colors[index % colors.length]!;
  // Looked up by name, because an item's position differs from group to group. A name that isn't
  // ranked gets the axis grey below.
  const itemColors = new Map(ranked.map(({ name }, rank) => [name, colorAt(rank)]));
  const shown = foldGroups(groups, t('charts.others')).map(({ name, total, items }, index) => ({
    name,
    value: total,
    fill: colorAt(index),
    items: items.map(item => ({ name: item.name, value: item.value, fill: itemColors.get(item.name) ?? axisTick })),
  }));
  // Keys use the position, so two groups with equal names don't clash. The item legend stops at
  // MAX_GROUPS, though later items keep their colours in the ring.
  const entries = shown.map(({ name, value, fill }, index) => ({ key: `${index}`, name, value, color: fill }));
  return (
    <NestedPie
      groups={shown}
      metric={metric}
      currency={currency}
      legends={[
        { title: t('pbill.group'), items: entries },
        {
          title: itemsTitle ?? t('allocation.sideChargeItem'),
          items: ranked
            .slice(0, MAX_GROUPS)
            .map(({ name, value }, rank) => ({ key: name, name, value, color: colorAt(rank) })),
        },
      ]}
    />
  );
}
