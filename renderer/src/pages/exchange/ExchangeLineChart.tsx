import { useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, AreaChart, CartesianGrid, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import { writtenNumber } from '#common/typedNumber.ts';
import type { RateHistory } from '#page/api/ExchangeService.ts';
import { axisDecimals } from '#page/components/charts/axisTexts.ts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { AXIS_TICK_FONT_SIZE, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';

const SHOWN_AT_FIRST = 4;
/** From zero on, most rates would be a straight line. */
const AS_THE_RATES = ['auto', 'auto'] as const;

const rateText = (rate: number, step: number) => String(Number(rate.toFixed(axisDecimals(step))));

interface ExchangeLineChartProps {
  metrics: readonly RateHistory[];
  /** The currency that was picked in the table. */
  focus: string | undefined;
}

/** How the rates went, for as many currencies as are picked. */
export function ExchangeLineChart({ metrics, focus }: ExchangeLineChartProps) {
  const id = useId();
  const { i18n } = useTranslation();
  const theme = useChartTheme();
  const currencies = metrics.map(({ groupName }) => groupName);
  const [picked, setPicked] = useState(() => (focus ? [focus] : currencies.slice(0, SHOWN_AT_FIRST)));
  const [known, setKnown] = useState(focus);
  if (focus !== known) {
    setKnown(focus);
    if (focus) setPicked([focus]);
  }
  const rows = useMemo(() => rowsOf(metrics), [metrics]);
  const shown = currencies.filter(currency => picked.includes(currency));
  const colorOf = (currency: string) => theme.colors[currencies.indexOf(currency) % theme.colors.length];
  const toggle = (currency: string) => {
    if (!picked.includes(currency)) setPicked([...picked, currency]);
    else if (shown.length > 1) setPicked(picked.filter(each => each !== currency));
  };
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: theme.axisTick };
  return (
    <div className="flex h-[320px] flex-col gap-2">
      <div className="flex flex-wrap gap-x-1">
        {currencies.map(currency => {
          const on = picked.includes(currency);
          return (
            <button
              key={currency}
              type="button"
              aria-pressed={on}
              className={cn(
                'flex h-6 items-center gap-1.5 rounded-t-control border-b-2 border-transparent px-1.5 text-caption',
                on ? 'bg-accent font-medium' : 'text-muted-foreground hover:text-foreground',
              )}
              style={on ? { borderColor: colorOf(currency) } : undefined}
              onClick={() => toggle(currency)}
            >
              <span className="flex scale-75">
                <CurrencyFlag currency={currency} />
              </span>
              {currency}
            </button>
          );
        })}
      </div>
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <AreaChart data={rows} margin={{ top: 6, right: 12, bottom: 0, left: 0 }}>
            <defs>
              {shown.map(currency => (
                <AreaGradient key={currency} id={`${id}-${currency}`} color={colorOf(currency)} from={0.28} to={0.02} />
              ))}
            </defs>
            <CartesianGrid vertical={false} stroke={theme.grid} strokeDasharray="3 3" />
            <XAxis dataKey="day" tick={tick} tickLine={false} axisLine={false} {...TIME_AXIS_TICKS} />
            <ValueAxis theme={theme} width={52} domain={AS_THE_RATES} formatValue={rateText} />
            <Tooltip
              {...tooltipLayer}
              content={<ChartTooltip formatValue={rate => writtenNumber(rate, i18n.language)} />}
            />
            {shown.map(currency => (
              <Area
                key={currency}
                type="monotone"
                name={currency}
                dataKey={currency}
                stroke={colorOf(currency)}
                strokeWidth={2}
                // Several areas would cover each other.
                fill={shown.length === 1 ? `url(#${id}-${currency})` : 'none'}
                dot={rows.length === 1 ? { r: 3 } : false}
                activeDot={{ r: 4 }}
                isAnimationActive={false}
                connectNulls
              />
            ))}
          </AreaChart>
        </ResponsiveContainer>
      </div>
    </div>
  );
}

/** One row a day, with each currency's value by its code. */
function rowsOf(metrics: readonly RateHistory[]) {
  const days = new Map<string, Record<string, string | number>>();
  for (const { groupName, timestamps, values } of metrics) {
    for (const [index, timestamp] of (timestamps ?? []).entries()) {
      const day = timestamp.slice(0, 10);
      if (!days.has(day)) days.set(day, { day });
      const value = values?.[index];
      if (value !== undefined) days.get(day)![groupName] = value;
    }
  }
  return [...days.keys()].sort().map(day => days.get(day)!);
}
