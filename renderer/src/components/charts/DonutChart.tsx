import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Pie, PieChart, ResponsiveContainer, Tooltip } from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { cn } from '../classNames.ts';
import { DeltaMoney } from '../money/DeltaMoney.tsx';
import { buildSlices, type DonutDatum } from './buildSlices.ts';
import { ChartTooltip, type TooltipEntry } from './ChartTooltip.tsx';
import { CHART_MOTION } from './chartTheme.ts';
import { Swatch } from './TooltipBox.tsx';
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
  const total = slices.reduce((sum, slice) => sum + slice.value, 0);
  const length = formatCurrency(total, currency).length;

  const change = ({ value, payload }: TooltipEntry) => {
    const { prev } = (payload ?? {}) as Partial<DonutDatum>;
    return typeof prev === 'number' && <DeltaMoney curr={Number(value ?? 0)} prev={prev} currency={currency} />;
  };

  return (
    <div className="flex h-full min-h-0 w-full items-center gap-4">
      <div className={cn('relative h-full min-w-0 flex-1', ringFocus)} style={{ containerType: 'size' }}>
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
              allowEscapeViewBox={{ x: true, y: true }}
              content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} renderExtra={change} />}
            />
          </PieChart>
        </ResponsiveContainer>
      </div>
      <ul className="flex max-h-full w-[42%] max-w-[280px] flex-col gap-1 overflow-y-auto py-2 pr-3 text-caption">
        {slices.map((slice, index) => (
          <li key={index} className="flex flex-wrap items-center gap-x-2">
            <Swatch color={slice.fill} />
            <span className="min-w-0 shrink grow basis-16 truncate" title={slice.name}>
              {slice.name}
            </span>
            {/* A very long amount takes a line of its own rather than the name's place. */}
            <span className="tnum ml-auto flex gap-2">
              <span>{formatCurrency(slice.value, currency)}</span>
              <span className="w-12 text-right text-muted-foreground">
                {percentText(total > 0 ? (slice.value / total) * 100 : 0)}
              </span>
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The focus ring follows the slices, not their box. */
const ringFocus = '[&_*]:outline-none [&:has(:focus-visible)_.recharts-pie]:drop-shadow-[0_0_2px_rgb(var(--brand))]';
