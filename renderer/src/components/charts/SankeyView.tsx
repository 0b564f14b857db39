import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ResponsiveContainer, Sankey, Tooltip } from 'recharts';
import { ChartEmpty } from './ChartEmpty.tsx';
import { AXIS_TICK_FONT_SIZE } from './chartTheme.ts';
import { LABEL_GAP, makeNodeRenderer } from './makeNodeRenderer.tsx';
import { longestFlow, type SankeyGraph } from './sankeyGraph.ts';
import { SankeyTooltip } from './SankeyTooltip.tsx';
import { textWidth } from './textWidth.ts';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

interface SankeyViewProps extends SankeyGraph {
  currency: string;
  emptyHint?: string | undefined;
}

const MARGIN = 16;
/** For the labels of the last column, in pixels; long ones take up to a quarter of the chart. */
const LAST_LABELS = 140;

/** Fills the box around it. */
export function SankeyView({ nodes, links, currency, emptyHint }: SankeyViewProps) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const [width, setWidth] = useState(0);
  const data = useMemo(() => ({ nodes, links }), [nodes, links]);
  const widest = useMemo(() => {
    const passed = new Set(links.map(({ source }) => source));
    const last = nodes.filter((_, index) => !passed.has(index));
    return Math.max(0, ...last.map(({ name }) => textWidth(name, AXIS_TICK_FONT_SIZE)));
  }, [nodes, links]);
  const right = Math.max(LAST_LABELS, Math.min(Math.ceil(widest) + 2 * LABEL_GAP, width / 4));
  const margin = useMemo(() => ({ top: MARGIN, right, bottom: MARGIN, left: MARGIN }), [right]);
  const node = useMemo(
    () => makeNodeRenderer(colors, axisTick, longestFlow(data), right),
    [colors, axisTick, data, right],
  );
  if (!links.length) return <ChartEmpty message={emptyHint ?? t('charts.noDailyData')} />;
  return (
    <ResponsiveContainer width="100%" height="100%" onResize={setWidth}>
      <Sankey
        data={data}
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
