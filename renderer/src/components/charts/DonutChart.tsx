/*
 * Draws amounts as a ring with their total in the hole and a legend at the side. buildSlices
 * prepares the data, each slice then gets its colour, and ring and legend both read this one list.
 * The ring leaves out what isn't above zero, while the legend and the total count everything. The
 * tooltip adds the change since the previous amount where a slice has one.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Pie, PieChart, ResponsiveContainer, Tooltip } from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { DeltaMoney } from '../money/DeltaMoney.tsx';
import { buildSlices, type DonutDatum } from './buildSlices.ts';
import { ChartTooltip, type TooltipEntry } from './ChartTooltip.tsx';
import { CHART_MOTION, RING_FOCUS } from './chartTheme.ts';
import { LegendList } from './LegendList.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

interface DonutChartProps {
  data: readonly DonutDatum[];
  currency: string;
  caption: string;
}

/** Across the hole, as a share of the box's shorter side. */
const HOLE = 0.47;

/** How an amount splits into parts. */
export function DonutChart({ data, currency, caption }: DonutChartProps) {
  const { t } = useTranslation('bills');
  const { colors, axisTick, panelBg } = useChartTheme();
  const othersLabel = t('charts.others');
  // Colours repeat once they run out: with 8 of them, the slice at index 8 gets the first again.
  // The slice of the others takes the grey of the axis texts instead. The fill sits on the slice
  // itself, where the pie finds it and the legend takes it for its swatch.
  const slices = useMemo(
    () =>
      buildSlices(data, othersLabel).map((slice, index) => ({
        ...slice,
        fill: slice.isOther ? axisTick : colors[index % colors.length]!,
      })),
    [data, othersLabel, axisTick, colors],
  );
  // A refund has its place in the legend and the total, but can't be a part of a ring.
  const ring = useMemo(() => slices.filter(slice => slice.value > 0), [slices]);
  // Slices of 80, 30 and -10 give a total of 100, though the ring is divided between 80 and 30
  // only. So a slice's angle can differ from its share in the legend.
  const total = slices.reduce((sum, slice) => sum + slice.value, 0);
  // Sets the font size in the hole. Ten characters give 47 / (0.62 * 10), about 7.6cqmin, which is
  // some 15px in a box whose shorter side is 200px; the clamp keeps it between 9 and 20px.
  const length = formatCurrency(total, currency).length;

  // The entry's payload is the slice, with whatever buildSlices left on it. A slice without a
  // numeric previous amount gives false, which React doesn't draw, so its row has no extra line.
  const change = ({ value, payload }: TooltipEntry) => {
    const { prev } = (payload ?? {}) as Partial<DonutDatum>;
    return typeof prev === 'number' && <DeltaMoney curr={Number(value ?? 0)} prev={prev} currency={currency} />;
  };

  return (
    <div className="flex h-full min-h-0 w-full items-center gap-4">
      <div className={cn('relative h-full min-w-0 flex-1', RING_FOCUS)} style={{ containerType: 'size' }}>
        <div className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center text-center">
          <span
            className="line-clamp-2 text-[11px] leading-4 whitespace-pre-line text-muted-foreground"
            style={{ maxWidth: `${100 * HOLE}cqmin` }}
            title={caption}
          >
            {caption}
          </span>
          <span
            className="tnum leading-tight font-semibold whitespace-nowrap"
            // A digit is about 0.62 font sizes wide: as large as the hole allows.
            style={{ fontSize: `clamp(9px, ${(100 * HOLE) / (0.62 * length)}cqmin, 20px)` }}
          >
            {formatCurrency(total, currency)}
          </span>
        </div>
        <ResponsiveContainer width="100%" height="100%">
          <PieChart>
            <Pie
              rootTabIndex={-1}
              data={ring}
              dataKey="value"
              nameKey="name"
              innerRadius="60%"
              outerRadius="82%"
              paddingAngle={ring.length > 1 ? 2 : 0}
              cornerRadius={4}
              stroke={panelBg}
              strokeWidth={2}
              {...CHART_MOTION}
            />
            <Tooltip
              {...tooltipLayer}
              content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} renderExtra={change} />}
            />
          </PieChart>
        </ResponsiveContainer>
      </div>
      <div className="max-h-full w-[42%] max-w-[280px] overflow-y-auto pr-3">
        <LegendList
          items={slices.map(({ name, value, fill }, index) => ({ key: `${index}`, name, value, color: fill }))}
          total={total}
          currency={currency}
        />
      </div>
    </div>
  );
}
