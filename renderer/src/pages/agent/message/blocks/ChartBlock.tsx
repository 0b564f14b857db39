/*
 * Turns a chart spec into a figure with title, legend and plot. ChartBlock cleans the fields
 * first, since their types aren't certain, and gives up if there is nothing to draw. Plot then
 * chooses pie, line, area or bar; the last three share axes and series. Colours go by index, by
 * series in general but by row for a pie, and the legend follows the same rule.
 */
import {
  Area,
  AreaChart,
  Bar,
  BarChart,
  CartesianGrid,
  Cell,
  Line,
  LineChart,
  Pie,
  PieChart,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import type { ChartBlockSpec } from '#bridge/agent.ts';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { ChartTooltip, type TooltipEntry } from '#page/components/charts/ChartTooltip.tsx';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { type BlockRow, cellText, paletteColour, rowsOf } from './blockData.ts';

interface Series {
  key: string;
  name: string;
  color: string;
}

const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: 'rgb(var(--muted-foreground))' };
/**
 * Shared by both axes, so that they look alike; YAxis adds what differs after the spread.
 */
const axis = { tick, stroke: 'rgb(var(--muted-foreground))', tickLine: false };

/** Values as they came: the agent has chosen how exact they are. */
const asItCame = (_value: number, { value }: TooltipEntry) => cellText(value);

/**
 * One element serves all the kinds of chart, as it holds no data of its own.
 */
const hover = (
  <Tooltip
    {...tooltipLayer}
    cursor={{ fill: 'rgb(var(--muted-foreground) / 0.15)', stroke: 'rgb(var(--muted-foreground) / 0.4)' }}
    content={<ChartTooltip formatValue={asItCame} />}
  />
);

function axes(x: string) {
  return (
    <>
      <CartesianGrid strokeDasharray="3 3" stroke="rgb(var(--border))" vertical={false} />
      <XAxis dataKey={x} {...axis} tickMargin={6} minTickGap={16} />
      <YAxis {...axis} width="auto" axisLine={false} />
      {hover}
    </>
  );
}

interface PlotProps {
  data: BlockRow[];
  /**
   * Undefined is possible for a pie alone; ChartBlock stops the other kinds without it.
   */
  x: string | undefined;
  series: Series[];
}

/**
 * A pie has room for one set of values, so the first series is used and further ones are ignored.
 * Without series or x the fields 'value' and 'name' are read.
 */
function Slices({ data, x, series }: PlotProps) {
  return (
    <PieChart>
      {hover}
      <Pie
        {...CHART_MOTION}
        rootTabIndex={-1}
        data={data}
        dataKey={series[0]?.key ?? 'value'}
        nameKey={x ?? 'name'}
        outerRadius={90}
        stroke="rgb(var(--card))"
        label
      >
        {data.map((_row, index) => (
          <Cell key={index} fill={paletteColour(index)} />
        ))}
      </Pie>
    </PieChart>
  );
}

/**
 * The type is unknown because the engine sends it: whatever isn't pie, line or area, a missing
 * type included, ends up as bars.
 */
function Plot({ type, data, x, series }: PlotProps & { type: unknown }) {
  if (type === 'pie') return <Slices data={data} x={x} series={series} />;
  const grid = axes(x ?? '');
  // `key` is taken out again before each spread below, since React wants it given directly, and
  // `dataKey` carries the same value to the chart.
  const marks = series.map(({ key, name, color }) => ({ key, dataKey: key, name, color }));
  if (type === 'line') {
    return (
      <LineChart data={data}>
        {grid}
        {marks.map(({ key, color, ...mark }) => (
          <Line key={key} {...mark} {...CHART_MOTION} type="monotone" dot={false} stroke={color} strokeWidth={2} />
        ))}
      </LineChart>
    );
  }
  if (type === 'area') {
    return (
      <AreaChart data={data}>
        {grid}
        {marks.map(({ key, color, ...mark }) => (
          <Area key={key} {...mark} {...CHART_MOTION} type="monotone" stroke={color} fill={color} fillOpacity={0.2} />
        ))}
      </AreaChart>
    );
  }
  return (
    <BarChart data={data}>
      {grid}
      {marks.map(({ key, color, ...mark }) => (
        <Bar key={key} {...mark} {...CHART_MOTION} fill={color} radius={[3, 3, 0, 0]} maxBarSize={28} />
      ))}
    </BarChart>
  );
}

export default function ChartBlock({ spec }: { spec: ChartBlockSpec }) {
  const { chartType: type, title } = spec;
  // A missing x and an empty one both become undefined, so the checks below have a single case to
  // handle.
  const x = cellText(spec.x) || undefined;
  const data = rowsOf(spec.data);
  const isPie = type === 'pie';
  // Hooks would have to stand above this early return. A pie may go on without x, because it falls
  // back to 'name'.
  if (!data.length || (!x && !isPie)) return null;
  // Entries that aren't objects are dropped before the index is counted, so they use up no colour:
  // null followed by one series gives that series the first colour. A missing label gives way to
  // the key.
  const series = rowsOf<{ key: string; label: string }>(spec.series).map(({ key, label }, index) => ({
    key: cellText(key),
    name: cellText(label ?? key),
    color: paletteColour(index),
  }));
  // The same index and the same fallback to 'name' as in Slices keep each entry in step with its
  // slice. The palette has eight colours, so the ninth row, at index 8, has the first one again.
  const legend = isPie
    ? data.map((row, index) => ({ name: cellText(row[x ?? 'name']), color: paletteColour(index) }))
    : series;
  // ResponsiveContainer takes its size from its parent, so the box around it needs a definite
  // height; with a height of 100% of nothing, no chart would appear.
  return (
    <figure className="rounded-card border border-border bg-card px-4 pt-3 pb-2">
      <figcaption className="mb-2 flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
        {title && <span className="font-semibold">{cellText(title)}</span>}
        <SeriesLegend series={legend} className="ml-auto max-h-12 px-0" />
      </figcaption>
      <div className="h-64">
        <ResponsiveContainer width="100%" height="100%">
          <Plot type={type} data={data} x={x} series={series} />
        </ResponsiveContainer>
      </div>
    </figure>
  );
}
