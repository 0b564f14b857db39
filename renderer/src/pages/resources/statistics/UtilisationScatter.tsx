import { useTranslation } from 'react-i18next';
import {
  CartesianGrid,
  ReferenceArea,
  ReferenceLine,
  ResponsiveContainer,
  Scatter,
  ScatterChart,
  Tooltip,
  XAxis,
  YAxis,
  ZAxis,
} from 'recharts';
import type { UtilPoint } from '#common/inventoryRecords.ts';
import { percentText } from '#common/percentText.ts';
import { AXIS_TICK_FONT_SIZE } from '#page/components/charts/chartTheme.ts';
import { TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { OVER, seriesOf } from './utilisationSeries.ts';

const ORANGE = 'rgb(249 115 22)';
const RED = 'rgb(220 38 38)';
const DOT_AREA = [40, 40] as const;
const PERCENT = { type: 'number', domain: [0, 100], tickCount: 6, tickLine: false } as const;

/** How busy each resource is: too large ones at the left and at the bottom, those short of memory at the top. */
export function UtilisationScatter({ points }: { points: readonly UtilPoint[] }) {
  const { t } = useTranslation('resource');
  const { colors, grid, axisTick } = useChartTheme('inventory');
  const { memoryHigh, cpuLow, normal } = seriesOf(points);
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  const zone = { fontSize: 10, fill: axisTick };
  const band = { fill: ORANGE, fillOpacity: 0.05, stroke: 'none' };
  const guide = { stroke: axisTick, strokeOpacity: 0.35, strokeDasharray: '4 4' };
  const dot = { isAnimationActive: false };
  // Without a point the axes would have no scale, and the bands no place.
  const axis = { ...PERCENT, allowDataOverflow: points.length === 0 };
  return (
    <ResponsiveContainer width="100%" height="100%" minHeight={220}>
      <ScatterChart margin={{ top: 4, right: 8, bottom: 14, left: 0 }}>
        <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
        <XAxis
          {...axis}
          dataKey="cpu"
          tick={tick}
          axisLine={{ stroke: grid }}
          label={{ ...tick, value: t('server.chart.axisCpu'), position: 'insideBottom', offset: -10 }}
        />
        <YAxis
          {...axis}
          dataKey="mem"
          width={44}
          tick={tick}
          axisLine={false}
          label={{ ...tick, value: t('server.chart.axisMem'), angle: -90, position: 'insideLeft', offset: 8 }}
        />
        <ZAxis range={DOT_AREA} />
        <ReferenceArea
          {...band}
          x1={0}
          x2={OVER}
          label={{ ...zone, value: t('server.chart.cpuZone'), position: 'insideTopLeft' }}
        />
        <ReferenceArea
          {...band}
          y1={0}
          y2={OVER}
          label={{ ...zone, value: t('server.chart.memZone'), position: 'insideBottomRight' }}
        />
        <ReferenceLine {...guide} x={OVER} />
        <ReferenceLine {...guide} y={OVER} />
        <Tooltip {...tooltipLayer} cursor={false} content={<PointTooltip />} />
        <Scatter {...dot} data={normal} fill={colors[0]} fillOpacity={0.75} />
        <Scatter {...dot} data={cpuLow} fill={ORANGE} fillOpacity={0.9} />
        <Scatter {...dot} data={memoryHigh} fill={RED} fillOpacity={0.9} />
      </ScatterChart>
    </ResponsiveContainer>
  );
}

interface PointTooltipProps {
  active?: boolean;
  payload?: readonly { payload: UtilPoint }[];
}

function PointTooltip({ active, payload }: PointTooltipProps) {
  const point = payload?.[0]?.payload;
  if (!active || !point) return null;
  const { name, cpu, mem } = point;
  return <TooltipBox heading={name}>{`CPU ${percentText(cpu)} · Mem ${percentText(mem)}`}</TooltipBox>;
}
