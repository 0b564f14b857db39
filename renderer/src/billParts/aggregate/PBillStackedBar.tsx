/*
 * Draws a stacked column chart with a legend and a tooltip. `stackedBars` turns the records into
 * columns and series; each series then gets a colour that the columns, legend and tooltip share.
 * Recharts sees just two bars per column, the total of the costs and that of the credits, and
 * `Pieces` divides each of them among the records by itself. The tooltip reads the same column
 * data and shortens it to a limited number of lines.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Bar, BarChart, type BarShapeProps, CartesianGrid, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { ChartTooltip, type TooltipEntry } from '#page/components/charts/ChartTooltip.tsx';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { SLANTED_NAMES } from '#page/components/charts/slantedNames.ts';
import { AccountAxisTick, accountTitle, type AxisAccount } from './AccountAxisTick.tsx';
import { type StackedBar, type StackedRecord, stackedBars } from './stackedBars.ts';

interface PBillStackedBarProps {
  /** Each becomes a colour; their groups become the bars. */
  vIzoze: readonly StackedRecord[];
  /**
   * Handed to `stackedBars` to choose the amounts; a change of it recomputes columns and series.
   */
  metric: Metric;
  currency: string;
  /** Given where the bars are accounts. */
  xAxisAccounts?: readonly AxisAccount[];
}

interface Series {
  id: string;
  name: string;
  color: string;
}

/** With more accounts than this some names give way. */
const ALL_NAMES = 8;
/** With more records than this the columns don't grow, they are there. */
const MAX_MOVING = 20;
/** More lines would leave the window. */
const MAX_TOOLTIP_LINES = 12;

/** The largest groups of several bills as columns, each stacked by bill. */
export function PBillStackedBar({ vIzoze, metric, currency, xAxisAccounts }: PBillStackedBarProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const { colors, grid, axisTick, cursorFill } = theme;
  const { bars, series } = useMemo(() => stackedBars(vIzoze, metric), [vIzoze, metric]);
  // Keyed by name because the axis and the tooltip know a column only by its category. Of two
  // accounts with the same name the later one wins.
  const accounts = useMemo(
    () => xAxisAccounts && new Map(xAxisAccounts.map(account => [account.name, account])),
    [xAxisAccounts],
  );
  // Has to stay below the hooks, which React requires to run in the same order on every render.
  if (!series.length) return <ChartEmpty message={t('allocation.noData')} />;

  const accountLabel = t('pbill.account');
  // Colours repeat once the palette is used up: with 8 colours the ninth series gets the first one
  // again.
  const coloured = series.map((each, index) => ({ ...each, color: colors[index % colors.length]! }));
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  // Falls back to the bare category where the bars aren't accounts or no account has that name.
  function heading(category: string) {
    const account = accounts?.get(category);
    return account ? `${accountTitle(category, accountLabel)} · ${account.id}` : category;
  }
  return (
    <div className="flex h-full min-h-0 flex-col gap-2">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <BarChart data={bars} stackOffset="sign" margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
            <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
            {accounts ? (
              <XAxis
                dataKey="category"
                height={42}
                interval={bars.length > ALL_NAMES ? TIME_AXIS_TICKS.interval : 0}
                minTickGap={TIME_AXIS_TICKS.minTickGap}
                tick={<AccountAxisTick accounts={accounts} accountLabel={accountLabel} color={axisTick} />}
                tickLine={false}
                axisLine={{ stroke: grid }}
              />
            ) : (
              <XAxis dataKey="category" {...SLANTED_NAMES} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
            )}
            <ValueAxis theme={theme} formatValue={formatAxisNumber} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ fill: cursorFill, stroke: 'none', radius: 6 }}
              content={({ active, label, payload }) => (
                <ChartTooltip
                  active={active}
                  label={heading(String(label ?? ''))}
                  payload={payload?.[0] && largest(payload[0].payload as StackedBar, coloured, t('charts.others'))}
                  formatValue={value => formatCurrency(value, currency)}
                />
              )}
            />
            {/* One shape for a whole column: hundreds of series would each cost the chart a pass of its own. */}
            {(['costs', 'credits'] as const).map(part => (
              <Bar
                key={part}
                dataKey={part}
                stackId="records"
                maxBarSize={56}
                shape={(place: BarShapeProps) => <Pieces {...place} part={part} series={coloured} />}
                {...CHART_MOTION}
                isAnimationActive={CHART_MOTION.isAnimationActive && coloured.length <= MAX_MOVING}
              />
            ))}
          </BarChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend series={coloured} className="max-h-14" />
    </div>
  );
}

interface PiecesProps extends BarShapeProps {
  part: 'costs' | 'credits';
  series: readonly Series[];
}

/** The part of a column above or below zero, divided among its records. Pieces of one colour are drawn as one path. */
function Pieces({ x, y, width, height, payload, part, series }: PiecesProps) {
  // `whole` is the column's total for this part alone, so a piece's share is measured against
  // amounts of its own sign.
  const { amounts, [part]: whole } = payload as StackedBar;
  const isUp = part === 'costs';
  // A record without an amount in this column counts as 0 and is left out of both parts.
  const pieces = series.filter(({ id }) => (isUp ? (amounts.get(id) ?? 0) > 0 : (amounts.get(id) ?? 0) < 0));
  const paths = new Map<string, string>();
  // Starts at the zero line, and the pieces are laid from there outwards. SVG's y grows downwards,
  // so that is the larger y for costs and the smaller for credits; taking both ends into account
  // also covers a negative `height`.
  let edge = isUp ? Math.max(y, y + height) : Math.min(y, y + height);
  pieces.forEach(({ id, color }, index) => {
    // For credits both numbers are negative, so the share is positive. Costs of 30 and 10 in a
    // column of height 100 give sizes of 75 and 25; with y = 20 the first spans 120 to 45 and the
    // second 45 to 20.
    const size = (amounts.get(id)! / whole) * Math.abs(height);
    const top = isUp ? edge - size : edge;
    edge = isUp ? top : edge + size;
    // Not every eye can tell neighbours by their colours alone.
    const gap = size > 3 && index > 0 ? 1 : 0;
    // Only the outermost cost piece is rounded. The radius is held to the piece's height and half
    // its width, since a larger one would make the outline cross itself.
    const corner = isUp && index === pieces.length - 1 ? Math.min(5, size, width / 2) : 0;
    // The gap is cut from the side facing the previous piece and leaves `edge` alone, so gaps
    // don't add up and the column keeps its height. In the example above the second piece is drawn
    // from 20 to 44.
    const [first, last] = isUp ? [top, top + size - gap] : [top + gap, top + size];
    const shape = `M${x},${last}V${first + corner}q0,${-corner} ${corner},${-corner}H${x + width - corner}q${corner},0 ${corner},${corner}V${last}Z`;
    // Joining outlines by colour limits the paths to the number of colours, however many records
    // there are, and keeps the React keys unique.
    paths.set(color, (paths.get(color) ?? '') + shape);
  });
  return Array.from(paths, ([color, path]) => <path key={color} d={path} fill={color} />);
}

/** The parts of one column, largest first; the small ones of very many as one. */
function largest({ amounts }: StackedBar, series: readonly Series[], others: string): readonly TooltipEntry[] {
  // Sorting is by signed value, so credits come last, the largest credit at the very end.
  const ranked = series
    .flatMap(({ id, name, color }) => {
      const value = amounts.get(id) ?? 0;
      return value === 0 ? [] : [{ name, value, color }];
    })
    .toSorted((one, other) => other.value - one.value);
  if (ranked.length <= MAX_TOOLTIP_LINES) return ranked;
  // Keeps 11 entries to leave a line for the sum: of 15 parts, 11 stay and 4 are merged, which
  // makes 12 lines. `splice` shortens `ranked` itself, an array made here. Credits are merged
  // first, so the sum can be negative.
  const rest = ranked.splice(MAX_TOOLTIP_LINES - 1);
  return [...ranked, { name: others, value: rest.reduce((sum, { value }) => sum + value, 0) }];
}
