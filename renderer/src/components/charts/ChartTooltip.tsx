/*
 * Draws the hovered point of a chart as a grid with one row per series: swatch, name and formatted
 * amount. The charting library fills in the hover state, while the chart that uses the tooltip
 * sets the formatting, order and extras. Names and amounts are read through two small helpers, so
 * that sorting and display agree on them. The heading is handed on to TooltipBox as it comes.
 */
import { Fragment, type ReactNode } from 'react';
import type { TooltipPayloadEntry } from 'recharts';
import { cn } from '../classNames.ts';
import { Swatch, TooltipBox } from './TooltipBox.tsx';

/** One series of the hovered point, as the charting library hands it over. */
export type TooltipEntry = Partial<TooltipPayloadEntry>;

/** What the charting library sets on the content of a tooltip. */
export interface TooltipState {
  active?: boolean | undefined;
  label?: string | number | undefined;
  payload?: readonly TooltipEntry[] | undefined;
}

interface ChartTooltipProps extends TooltipState {
  formatValue?: (value: number, entry: TooltipEntry) => string;
  /** Shows values only. */
  hideName?: boolean;
  /** Largest first. */
  sortByValue?: boolean;
  /** The series that stays last when sorting. */
  pinLastName?: string | undefined;
  /** One colour for all rows. */
  accentColor?: string | undefined;
  /** Something under a row. */
  renderExtra?: (entry: TooltipEntry) => ReactNode;
  className?: string;
}

/**
 * Falls back to the data key when a series has no name. A key that is a function has no readable
 * text, so it gives an empty name.
 */
const nameOf = ({ name, dataKey }: TooltipEntry) =>
  String(name ?? (typeof dataKey === 'function' ? '' : (dataKey ?? '')));
const valueOf = ({ value }: TooltipEntry) => Number(value ?? 0);

export function ChartTooltip({
  active,
  label,
  payload = [],
  formatValue = String,
  hideName = false,
  sortByValue = false,
  pinLastName,
  accentColor,
  renderExtra,
  className,
}: ChartTooltipProps) {
  // An inactive tooltip or one without entries draws nothing, not even an empty box.
  if (!active || !payload.length) return null;
  const isLast = (entry: TooltipEntry) => Number(pinLastName !== undefined && nameOf(entry) === pinLastName);
  // The pin decides before the amount does: with 5, 9 and 7, where 9 is pinned, the order is 7, 5,
  // 9. toSorted copies, so the library's own array keeps its order.
  const entries = sortByValue
    ? payload.toSorted((one, other) => isLast(one) - isLast(other) || valueOf(other) - valueOf(one))
    : payload;
  return (
    <TooltipBox heading={label} className={className}>
      <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-baseline gap-x-2 gap-y-0.5">
        {entries.map((entry, index) => {
          const name = nameOf(entry);
          const extra = renderExtra?.(entry);
          const color = accentColor ?? entry.color;
          return (
            <Fragment key={`${index} ${name}`}>
              {color && <Swatch color={color} />}
              {!hideName && (
                <span className={cn('wrap-anywhere text-muted-foreground', !color && 'col-span-2')} title={name}>
                  {name}
                </span>
              )}
              <span
                className={cn(
                  'tnum text-right font-medium whitespace-nowrap',
                  hideName && (color ? 'col-span-2' : 'col-span-3'),
                )}
              >
                {formatValue(valueOf(entry), entry)}
              </span>
              {extra && <span className="col-span-3 text-right">{extra}</span>}
            </Fragment>
          );
        })}
      </div>
    </TooltipBox>
  );
}
