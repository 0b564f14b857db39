/*
 * Draws groups and their items as nested areas sized by amount. treemapTree turns the groups into
 * the library's tree and gets the label for what it folds together; TreemapNode draws each area
 * and reports clicks on leaves. The same label is compared again on a click, so both places have
 * to use the same text.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ResponsiveContainer, Tooltip, Treemap } from 'recharts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { DeltaMoney } from '../money/DeltaMoney.tsx';
import { ChartEmpty } from './ChartEmpty.tsx';
import { ChartTooltip, type TooltipEntry } from './ChartTooltip.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { TreemapNode } from './TreemapNode.tsx';
import { type TreemapGroup, treemapTree } from './treemapTree.ts';
import { useChartTheme } from './useChartTheme.ts';

interface NestedTreemapProps {
  /** Largest first, like the items of each. */
  groups: readonly TreemapGroup[];
  currency: string;
  /**
   * Gets names, not ids or positions. If it is absent, the nodes get no click handler either.
   */
  onLeafClick?: ((group: string, item: string) => void) | undefined;
}

/** Groups as coloured areas, divided into their items. */
export function NestedTreemap({ groups, currency, onLeafClick }: NestedTreemapProps) {
  const { t } = useTranslation('bills');
  const { areaColors, panelBg } = useChartTheme();
  const othersLabel = t('charts.others');
  // The label is a dependency too, so that a change of language rebuilds the names in the tree.
  const tree = useMemo(() => treemapTree(groups, othersLabel), [groups, othersLabel]);
  if (!tree.length) return <ChartEmpty message={t('allocation.noData')} />;

  // The extra line under a tooltip row, read from the node's previous amount.
  const change = ({ value, payload }: TooltipEntry) => {
    const { prev } = (payload ?? {}) as { prev?: unknown };
    const current = Number(value ?? 0);
    // Two cases show no change: a node without a numeric previous amount, and a difference smaller
    // than EPSILON, which would only be rounding noise. A previous amount of 0 is a number and
    // still counts.
    if (typeof prev !== 'number' || Math.abs(current - prev) < EPSILON) return null;
    return <DeltaMoney curr={current} prev={prev} currency={currency} />;
  };
  return (
    <ResponsiveContainer width="100%" height="100%">
      <Treemap
        data={tree}
        dataKey="size"
        nameKey="name"
        isAnimationActive={false}
        content={
          <TreemapNode
            colors={areaColors}
            border={panelBg}
            currency={currency}
            changeLabels={{ added: t('charts.added'), gone: t('charts.gone') }}
            // What was folded has no group or item to open.
            onLeafClick={onLeafClick && ((group, item) => item !== othersLabel && onLeafClick(group, item))}
          />
        }
      >
        <Tooltip
          {...tooltipLayer}
          content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} renderExtra={change} />}
        />
      </Treemap>
    </ResponsiveContainer>
  );
}
