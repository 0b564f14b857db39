/*
 * Draws a graph of nodes and links as a Sankey chart that fills its parent, or a hint when there
 * are no links. The column of each node is worked out first and gives the fills, the last column
 * and the widest label in it. That label and the measured width of the chart set the right margin,
 * which the node renderer is given too.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ResponsiveContainer, Sankey, Tooltip } from 'recharts';
import { ChartEmpty } from './ChartEmpty.tsx';
import { AXIS_TICK_FONT_SIZE } from './chartTheme.ts';
import { LABEL_GAP, makeNodeRenderer } from './makeNodeRenderer.tsx';
import { type SankeyAlign, sankeyColumns, sankeyFills, type SankeyGraph } from './sankeyGraph.ts';
import { SankeyTooltip } from './SankeyTooltip.tsx';
import { textWidth } from './textWidth.ts';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

interface SankeyViewProps extends SankeyGraph {
  currency: string;
  emptyHint?: string | undefined;
  align?: SankeyAlign;
}

const MARGIN = 16;
/** For the labels of the last column, in pixels; long ones take up to a quarter of the chart. */
const LAST_LABELS = 140;

/** Fills the box around it. */
export function SankeyView({ nodes, links, currency, emptyHint, align = 'justify' }: SankeyViewProps) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const othersLabel = t('charts.others');
  const [width, setWidth] = useState(0);
  const data = useMemo(() => ({ nodes, links }), [nodes, links]);
  const { fills, last, widest } = useMemo(() => {
    const columns = sankeyColumns(data, align);
    // The 0 keeps an empty graph from giving -Infinity.
    const end = Math.max(0, ...columns);
    const labels = data.nodes.filter((_, index) => columns[index] === end);
    return {
      fills: sankeyFills(data, columns, othersLabel, colors),
      last: end,
      widest: Math.max(0, ...labels.map(({ name }) => textWidth(name, AXIS_TICK_FONT_SIZE))),
    };
  }, [data, align, colors, othersLabel]);
  // At 1000 pixels the margin lies between 140 and 250. Below 560 a quarter is less than 140, so
  // 140 holds, as it does before the first resize, while `width` is 0.
  const right = Math.max(LAST_LABELS, Math.min(Math.ceil(widest) + 2 * LABEL_GAP, width / 4));
  const margin = useMemo(() => ({ top: MARGIN, right, bottom: MARGIN, left: MARGIN }), [right]);
  const node = useMemo(() => makeNodeRenderer(fills, axisTick, last, right), [fills, axisTick, last, right]);
  // Comes after the hooks, which React needs to run in the same order on each render.
  if (!links.length) return <ChartEmpty message={emptyHint ?? t('charts.noDailyData')} />;
  return (
    <ResponsiveContainer width="100%" height="100%" onResize={setWidth}>
      <Sankey
        data={data}
        align={align}
        node={node}
        nodePadding={14}
        nodeWidth={12}
        linkCurvature={0.5}
        margin={margin}
        link={{ stroke: colors[0]!, strokeOpacity: 0.18 }}
      >
        <Tooltip {...tooltipLayer} content={<SankeyTooltip currency={currency} />} />
      </Sankey>
    </ResponsiveContainer>
  );
}
