import { useChartWidth } from 'recharts';
import { AXIS_TICK_FONT_SIZE } from './chartTheme.ts';
import { fitLabel } from './treemapLabels.ts';

interface SankeyNodeProps {
  x: number;
  y: number;
  width: number;
  height: number;
  index: number;
  payload: { name?: string };
}

const LABEL_GAP = 6;
/** What the margin of the last column has room for. */
const MAX_LABEL_WIDTH = 134;

/** Makes what draws one node of a sankey chart: its bar, and its label on the side where there is room. */
export function makeNodeRenderer(colors: readonly string[], labelColor: string) {
  return (props: SankeyNodeProps) => <SankeyNode {...props} colors={colors} labelColor={labelColor} />;
}

type DrawnNodeProps = SankeyNodeProps & { colors: readonly string[]; labelColor: string };

function SankeyNode({ x, y, width, height, index, payload, colors, labelColor }: DrawnNodeProps) {
  const chartWidth = useChartWidth() ?? Number.POSITIVE_INFINITY;
  const right = x + width + LABEL_GAP;
  const isOutside = right > chartWidth;
  const name = payload.name ?? '';
  return (
    <g>
      <rect x={x} y={y} width={width} height={height} rx={2} fill={colors[index % colors.length]} />
      <text
        x={isOutside ? x - LABEL_GAP : right}
        y={y + height / 2}
        textAnchor={isOutside ? 'end' : 'start'}
        dominantBaseline="central"
        fontSize={AXIS_TICK_FONT_SIZE}
        fill={labelColor}
      >
        {fitLabel(name, MAX_LABEL_WIDTH, AXIS_TICK_FONT_SIZE)}
        <title>{name}</title>
      </text>
    </g>
  );
}
