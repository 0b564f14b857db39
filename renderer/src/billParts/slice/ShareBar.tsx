import { percentText } from '#common/percentText.ts';

interface ShareBarProps {
  /** Shares below 0 and above 100 exist: refunds make them. */
  percent: number;
  /** The figure alone. */
  slim?: boolean;
}

/** A share of a whole as a bar and a figure. */
export function ShareBar({ percent, slim = false }: ShareBarProps) {
  const figure = percentText(percent);
  if (slim) return figure;
  return (
    <span className="flex items-center gap-2.5">
      <span aria-hidden className="h-1 min-w-10 flex-1 overflow-hidden rounded-full bg-secondary">
        <span
          className="block h-full rounded-full bg-chart-1"
          style={{ width: `${Math.min(100, Math.max(0, percent))}%` }}
        />
      </span>
      <span className="w-14 text-right">{figure}</span>
    </span>
  );
}
