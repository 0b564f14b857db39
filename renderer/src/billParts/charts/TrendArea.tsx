/*
 * Draws trend points as a filled area, with a dashed line for expected amounts and, on request, a
 * solid line for one chosen group. The points arrive fully computed, so what is derived here is
 * whether anything is expected and the props of the forecast line. The conditions that add those
 * two lines to the chart also add their legend entries, so the legend and the drawing agree. Axis
 * and tooltip read the same points and format them in the same currency.
 */
import { useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, ComposedChart, type DotItemDotProps, Line, ResponsiveContainer, Tooltip } from 'recharts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { DAILY_MARGIN } from '#page/components/charts/DailyAxes.tsx';
import { forecastLine } from '#page/components/charts/forecastLine.ts';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { TimeAxes } from '#page/components/charts/TimeAxes.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { TrendTooltip } from '#page/components/charts/TrendTooltip.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { TrendPoint } from './trendPoints.ts';

/** A ring for each expected amount, and none where the line begins. */
function expectedDot({ cx, cy, stroke, payload }: DotItemDotProps) {
  // The cast holds because the chart gets a copy of the points as its data, so a dot's payload is
  // the point itself. A zero estimation still gets its ring; null alone is left out.
  if ((payload as TrendPoint).estimation === null) return null;
  // The fill is the card's own colour, which hides the dashes inside the ring and makes it look as
  // hollow as its legend mark.
  return <circle cx={cx} cy={cy} r={3} fill="rgb(var(--card))" stroke={stroke} strokeWidth={2} />;
}

interface TrendAreaProps {
  /**
   * One for each period, in the order in which they are drawn.
   */
  points: readonly TrendPoint[];
  currency: string;
  /** Of the amounts. */
  name: string;
  /** Names the line of the points' `group`. */
  highlightGroup?: string | undefined;
}

/** Periods as an area, with what is expected as a dashed line. */
export function TrendArea({ points, currency, name, highlightGroup }: TrendAreaProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  // SVG ids are shared by the whole page, so a fixed id would let a second chart pick up the
  // gradient of the first.
  const gradient = useId();
  const accent = theme.colors[0];
  // Compared with null rather than by truthiness, so an expected amount of 0 still brings up the
  // line and its legend entry.
  const hasForecast = points.some(({ estimation }) => estimation !== null);
  // Recomputed when the points array is a new one, so a parent that builds the array on every
  // render gains nothing from the memo. The result is spread into the dashed Line, which names no
  // dataKey of its own.
  const forecast = useMemo(
    () =>
      forecastLine(
        points,
        ({ value }) => value,
        ({ estimation }) => estimation,
      ),
    [points],
  );
  // Shared by the legend and the dashed line, so both show the same name; it is used only when
  // there is a forecast.
  const expected = { name: t('subscriptionCalendar.forecast'), color: accent, hollow: true };
  return (
    <div className="flex h-full min-h-0 flex-col">
      <SeriesLegend
        className="justify-end pt-1"
        series={[
          { name, color: accent },
          ...(highlightGroup === undefined ? [] : [{ name: highlightGroup, color: theme.colors[4] }]),
          ...(hasForecast ? [expected] : []),
        ]}
      />
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <ComposedChart data={[...points]} margin={DAILY_MARGIN}>
            <defs>
              <AreaGradient id={gradient} color={accent} from={0.35} to={0} />
            </defs>
            <TimeAxes
              theme={theme}
              dataKey="label"
              formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)}
            />
            <Tooltip
              {...tooltipLayer}
              cursor={{ stroke: theme.grid }}
              content={({ active, payload }) => (
                <TrendTooltip
                  active={active}
                  point={payload?.[0]?.payload as TrendPoint | undefined}
                  currency={currency}
                  accentColor={accent}
                />
              )}
            />
            <Area
              type="monotone"
              dataKey="value"
              name={name}
              stroke={accent}
              strokeWidth={2}
              fill={`url(#${gradient})`}
              dot={{ r: 3, fill: accent, strokeWidth: 0 }}
              activeDot={{ r: 4 }}
              connectNulls={false}
              {...CHART_MOTION}
            />
            {highlightGroup !== undefined && (
              <Line
                type="monotone"
                dataKey="group"
                name={highlightGroup}
                stroke={theme.colors[4]}
                strokeWidth={2}
                dot={false}
                {...CHART_MOTION}
              />
            )}
            {hasForecast && (
              <Line
                {...forecast}
                type="monotone"
                name={expected.name}
                stroke={accent}
                strokeWidth={2}
                strokeDasharray="4 4"
                dot={expectedDot}
                {...CHART_MOTION}
              />
            )}
          </ComposedChart>
        </ResponsiveContainer>
      </div>
    </div>
  );
}
