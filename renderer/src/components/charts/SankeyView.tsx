import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ResponsiveContainer, Sankey, Tooltip } from 'recharts';
import { ChartEmpty } from './ChartEmpty.tsx';
import { makeNodeRenderer } from './makeNodeRenderer.tsx';
import type { SankeyGraph } from './sankeyGraph.ts';
import { SankeyTooltip } from './SankeyTooltip.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

interface SankeyViewProps extends SankeyGraph {
  currency: string;
  emptyHint?: string | undefined;
}

/** The labels of the last column stand at the right. */
const MARGIN = { top: 16, right: 140, bottom: 16, left: 16 };

/** Fills the box around it. */
export function SankeyView({ nodes, links, currency, emptyHint }: SankeyViewProps) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const node = useMemo(() => makeNodeRenderer(colors, axisTick), [colors, axisTick]);
  const data = useMemo(() => ({ nodes, links }), [nodes, links]);
  if (!links.length) return <ChartEmpty message={emptyHint ?? t('charts.noDailyData')} />;
  return (
    <ResponsiveContainer width="100%" height="100%">
      <Sankey
        data={data}
        node={node}
        nodePadding={14}
        nodeWidth={12}
        linkCurvature={0.5}
        margin={MARGIN}
        link={{ stroke: colors[0]!, strokeOpacity: 0.18 }}
      >
        <Tooltip {...tooltipLayer} content={<SankeyTooltip currency={currency} />} />
      </Sankey>
    </ResponsiveContainer>
  );
}
