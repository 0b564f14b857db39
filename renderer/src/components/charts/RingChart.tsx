import { useState } from 'react';
import { Pie, PieChart, ResponsiveContainer, Tooltip } from 'recharts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { ChartTooltip, type TooltipEntry } from './ChartTooltip.tsx';
import { CHART_MOTION, RING_FOCUS } from './chartTheme.ts';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

export interface RingSlice {
  name: string;
  value: number;
  fill: string;
  /** Its room, where that isn't its amount. */
  size?: number;
}

export interface Ring {
  slices: readonly RingSlice[];
  /** Percent of half the box's shorter side, like `outer`. */
  inner: number;
  outer: number;
  /** Degrees between two slices. */
  gap?: number;
  cornerRadius?: number | undefined;
  opacity?: number | undefined;
  /** Of the line around each slice, in pixels. */
  outline: number;
}

interface RingChartProps {
  /** From the innermost outwards. */
  rings: readonly Ring[];
  caption?: string;
  total: number;
  currency: string;
  /** For what isn't money. */
  formatValue?: ((value: number) => string) | undefined;
}

/** Pixels. */
const MIN_FONT_SIZE = 9;

/** A digit is about 0.62 font sizes wide. */
const widthOf = (amount: string, fontSize: number) => 0.62 * fontSize * amount.length;

const valueOf = ({ payload, value }: TooltipEntry) => (payload as RingSlice | undefined)?.value ?? Number(value ?? 0);

/** Rings of amounts around their total. What is below zero has no slice. */
export function RingChart({ rings, caption, total, currency, formatValue }: RingChartProps) {
  const { panelBg } = useChartTheme();
  const [side, setSide] = useState(0);
  // The widest line that has room in the hole, as a share of the box's shorter side.
  const hole = (rings[0]?.inner ?? 0) * 0.8;
  const format = formatValue ?? ((value: number) => formatCurrency(value, currency));
  const exact = format(total);
  const fits = side === 0 || widthOf(exact, MIN_FONT_SIZE) <= (side * hole) / 100;
  const amount = fits || formatValue ? exact : formatCompactCurrency(total, currency);
  const drawn = rings.map(ring => ({ ...ring, slices: ring.slices.filter(({ value }) => value > 0) }));
  return (
    <div className="relative size-full" style={{ containerType: 'size' }}>
      <div className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center text-center">
        {caption && (
          <span className="truncate text-[11px] leading-4 text-muted-foreground" style={{ maxWidth: `${hole}cqmin` }}>
            {caption}
          </span>
        )}
        <span
          className="tnum leading-tight font-semibold whitespace-nowrap"
          style={{ fontSize: `clamp(${MIN_FONT_SIZE}px, ${hole / widthOf(amount, 1)}cqmin, 20px)` }}
        >
          {amount}
        </span>
      </div>
      <ResponsiveContainer width="100%" height="100%" onResize={(width, height) => setSide(Math.min(width, height))}>
        <PieChart className={RING_FOCUS}>
          {drawn.map(({ slices, inner, outer, gap = 0, cornerRadius = 0, opacity = 1, outline }) => (
            <Pie
              key={inner}
              rootTabIndex={-1}
              data={slices}
              dataKey={({ size, value }: RingSlice) => size ?? value}
              nameKey="name"
              innerRadius={`${inner}%`}
              outerRadius={`${outer}%`}
              paddingAngle={slices.length > 1 ? gap : 0}
              cornerRadius={cornerRadius}
              fillOpacity={opacity}
              stroke={panelBg}
              strokeWidth={slices.length > 1 ? outline : 0}
              {...CHART_MOTION}
            />
          ))}
          <Tooltip
            {...tooltipLayer}
            content={<ChartTooltip formatValue={(_size, entry) => format(valueOf(entry))} />}
          />
        </PieChart>
      </ResponsiveContainer>
    </div>
  );
}
