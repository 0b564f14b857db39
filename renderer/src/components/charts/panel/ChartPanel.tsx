import type { ReactNode } from 'react';
import { ChartHeader, type ChartHeaderProps } from './ChartHeader.tsx';

interface ChartPanelProps<Tab extends string> extends Omit<ChartHeaderProps<Tab>, 'children'> {
  /** Those of the active tab. */
  controls?: ReactNode;
  /** The active tab's chart. */
  children: ReactNode;
}

/** A card with several charts, one at a time. */
export function ChartPanel<Tab extends string>({ controls, children, ...header }: ChartPanelProps<Tab>) {
  return (
    <section className="flex min-w-0 flex-col rounded-card border border-border bg-card shadow-[0_1px_2px_rgb(0_0_0/0.03)]">
      <ChartHeader {...header}>{controls}</ChartHeader>
      <div className="h-[360px] px-3 pb-3">{children}</div>
    </section>
  );
}
