import { useChartWidth } from 'recharts';
import { AXIS_TICK_FONT_SIZE } from './chartTheme.ts';
import { fitPath } from './textWidth.ts';

interface SankeyNodeProps {
  x: number;
  y: number;
  width: number;
  height: number;
  index: number;
  payload: { name?: string; depth?: number };
}

/** Between a label and the nodes beside it, in pixels. */
export const LABEL_GAP = 6;

/** Makes what draws one node of a sankey chart: its bar, and its label on the side where there is room. */
export function makeNodeRenderer(fills: readonly string[], labelColor: string, lastColumn: number, margin: number) {
  return (props: SankeyNodeProps) => <SankeyNode {...props} {...{ fills, labelColor, lastColumn, margin }} />;
}

interface DrawnNodeProps extends SankeyNodeProps {
  fills: readonly string[];
  labelColor: string;
  lastColumn: number;
  /** Behind the last column. */
  margin: number;
}

function SankeyNode(props: DrawnNodeProps) {
  const { x, y, width, height, index, payload, fills, labelColor, lastColumn, margin } = props;
  const chartWidth = useChartWidth() ?? Number.POSITIVE_INFINITY;
  const right = x + width + LABEL_GAP;
  const isOutside = right > chartWidth;
  const name = payload.name ?? '';
  const left = lastColumn - (payload.depth ?? lastColumn);
  // As far as the next column; behind the last one as far as the chart.
  const room = left > 0 ? (chartWidth - margin - width - x) / left - width : margin;
  return (
    <g>
      <rect x={x} y={y} width={width} height={height} rx={2} fill={fills[index]} />
      <text
        x={isOutside ? x - LABEL_GAP : right}
        y={y + height / 2}
        textAnchor={isOutside ? 'end' : 'start'}
        dominantBaseline="central"
        fontSize={AXIS_TICK_FONT_SIZE}
        fill={labelColor}
      >
        {fitPath(name, room - 2 * LABEL_GAP, AXIS_TICK_FONT_SIZE)}
        <title>{name}</title>
      </text>
    </g>
  );
}
