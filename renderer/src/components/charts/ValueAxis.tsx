import { memo, useMemo } from 'react';
import { DefaultZIndexes, ReferenceLine, Text, type TextProps, useYAxisDomain, YAxis, type YAxisProps } from 'recharts';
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

const stepOf = ([first = 0, second = first]: readonly number[]) => Math.abs(second - first);

/** The values that have a label, as soon as the chart knows how far it reaches. */
function useLabelled(ticks: readonly number[] | undefined, tickCount: number): readonly number[] {
  const [bottom, top] = (useYAxisDomain() ?? []) as readonly unknown[];
  return useMemo(() => {
    if (ticks) return ticks;
    return typeof bottom === 'number' && typeof top === 'number' ? roundTicks([bottom, top], tickCount) : [];
  }, [ticks, bottom, top, tickCount]);
}

/**
 * The axis of a chart's values. It is as wide as its labels, shows as many digits as they need and, without a `domain`
 * of its own, reaches zero. It should change as little as possible after the first layout: with each change the chart
 * draws all its series again.
 */
export function ValueAxis(props: ValueAxisProps) {
  const { theme, formatValue, ticks, tickCount = 5, width = 56, domain, ...axis } = props;
  const values = useLabelled(ticks, tickCount);
  const reach = useYAxisDomain();
  const hasCredits = !domain && Number(reach?.[0]) < 0;
  const widest = useMemo(
    () => Math.max(0, ...values.map(value => textWidth(formatValue(value, stepOf(values)), AXIS_TICK_FONT_SIZE))),
    [values, formatValue],
  );
  const tick = useMemo(
    () => <Label formatValue={formatValue} ticks={ticks} tickCount={tickCount} color={theme.axisTick} />,
    [formatValue, ticks, tickCount, theme.axisTick],
  );
  const ownDomain = useMemo(
    () =>
      ([least, most]: readonly [number, number]): [number, number] => {
        const labels = roundTicks([least, most], tickCount);
        return [Math.min(least, labels[0]!), Math.max(most, labels.at(-1)!)];
      },
    [tickCount],
  );
  return (
    <>
      {hasCredits && <ZeroLine color={theme.grid} />}
      <YAxis
        {...axis}
        {...(domain && { domain })}
        {...(ticks && { ticks })}
        {...(hasCredits && { domain: ownDomain, ticks: values })}
        tickCount={tickCount}
        width={Math.max(width, Math.ceil(widest + LABEL_GAP))}
        tick={tick}
        tickLine={false}
        axisLine={false}
      />
    </>
  );
}

interface LabelProps extends Pick<ValueAxisProps, 'formatValue' | 'ticks'>, Omit<TextProps, 'ref'> {
  tickCount: number;
  color: string;
  /** The charting library sets it, and the place. */
  payload?: { value: number };
}

function Label({ formatValue, ticks, tickCount, color, payload, ...place }: LabelProps) {
  const step = stepOf(useLabelled(ticks, tickCount));
  return (
    <Text {...place} width={undefined} fontSize={AXIS_TICK_FONT_SIZE} fill={color}>
      {formatValue(payload?.value ?? 0, step)}
    </Text>
  );
}

/**
 * Makes the axis reach zero. Memoized: it changes the chart's domain, which draws the axis again, which would change
 * the domain again, without end.
 */
const ZeroLine = memo(function ZeroLine({ color }: { color: string }) {
  return <ReferenceLine y={0} ifOverflow="extendDomain" stroke={color} zIndex={DefaultZIndexes.grid} />;
});
