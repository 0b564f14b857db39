import type { ReactNode } from 'react';
import { cn } from '../classNames.ts';
import { Swatch } from './TooltipBox.tsx';

interface SeriesLegendProps {
  /** In the order of the chart. */
  series: readonly { name: string; color: string | undefined; hollow?: boolean }[];
  className?: string;
  /** Entries for what is no series. */
  children?: ReactNode;
}

/** The names under a chart of many series. */
export function SeriesLegend({ series, className, children }: SeriesLegendProps) {
  return (
    <ul
      className={cn(
        'flex shrink-0 flex-wrap justify-center gap-x-4 gap-y-1 overflow-y-auto px-4',
        // What a font reaches beyond its line is no second line to scroll to.
        'text-[11px] leading-4 text-muted-foreground *:overflow-hidden',
        className,
      )}
    >
      {series.map(({ name, color, hollow }, index) => (
        <li key={index} className="flex max-w-44 min-w-0 items-center gap-1.5" title={name}>
          <Swatch color={color} hollow={hollow} />
          <span className="truncate">{name}</span>
        </li>
      ))}
      {children}
    </ul>
  );
}
