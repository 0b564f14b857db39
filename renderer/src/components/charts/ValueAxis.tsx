import { memo, useCallback, useMemo } from 'react';
import { DefaultZIndexes, ReferenceLine, useYAxisDomain, YAxis, type YAxisProps } from 'recharts';
import { AXIS_TICK_FONT_SIZE, type ChartTheme } from './chartTheme.ts';
import { roundTicks } from './roundTicks.ts';
import { textWidth } from './textWidth.ts';

export interface ValueAxisProps extends Pick<YAxisProps, 'domain' | 'allowDataOverflow' | 'interval'> {
  theme: Pick<ChartTheme, 'axisTick' | 'grid'>;
  /** `step`: from one label to the next, which says how many decimals they need. */
  formatValue: (value: number, step: number) => string;
  /** Absent: round ones. */
  ticks?: readonly number[];
  tickCount?: number;
  /** At least, in pixels. */
  width?: number | undefined;
}

/** Between a label and the chart, and before the label. */
const LABEL_GAP = 10;

/** The axis of a chart's values. It is as wide as its labels and, without a `domain` of its own, starts from zero, also for credits. */
export function ValueAxis(props: ValueAxisProps) {
  const { theme, formatValue, ticks, tickCount = 5, width = 56, domain, ...axis } = props;
  const [bottom, top] = (useYAxisDomain() ?? []) as readonly unknown[];
  const values = useMemo(() => {
    if (ticks) return ticks;
    return typeof bottom === 'number' && typeof top === 'number' ? roundTicks([bottom, top], tickCount) : [];
  }, [ticks, bottom, top, tickCount]);
  const toLabels = useCallback(
    ([least, most]: readonly [number, number]): [number, number] => {
      const labels = roundTicks([least, most], tickCount);
      return [Math.min(least, labels[0]!), Math.max(most, labels.at(-1)!)];
    },
    [tickCount],
  );
  const step = values.length > 1 ? Math.abs(values[1]! - values[0]!) : 0;
  const format = useCallback((value: number) => formatValue(value, step), [formatValue, step]);
  const widest = useMemo(
    () => Math.max(0, ...values.map(value => textWidth(format(value), AXIS_TICK_FONT_SIZE))),
    [values, format],
  );
  const tick = useMemo(() => ({ fontSize: AXIS_TICK_FONT_SIZE, fill: theme.axisTick }), [theme.axisTick]);
  return (
    <>
      {!domain && <ZeroLine color={theme.grid} />}
      <YAxis
        {...axis}
        domain={domain ?? toLabels}
        ticks={values}
        tickCount={tickCount}
        width={Math.max(width, Math.ceil(widest + LABEL_GAP))}
        tick={tick}
        tickLine={false}
        axisLine={false}
        tickFormatter={format}
      />
    </>
  );
}

/** Makes the axis reach zero. It isn't drawn anew with the axis, which asks how far the chart reaches: that would never end. */
const ZeroLine = memo(function ZeroLine({ color }: { color: string }) {
  return <ReferenceLine y={0} ifOverflow="extendDomain" stroke={color} zIndex={DefaultZIndexes.grid} />;
});
