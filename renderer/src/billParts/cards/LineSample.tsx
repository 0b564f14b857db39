import { cn } from '#page/components/classNames.ts';

/** A piece of a chart's line, for its legend and its tooltip. Dashed means expected or compared with. */
export function LineSample({ dashed = false, muted = false }: { dashed?: boolean; muted?: boolean }) {
  return (
    <svg
      aria-hidden
      viewBox="0 0 12 2"
      className={cn('h-0.5 w-3 shrink-0', muted ? 'text-muted-foreground' : 'text-chart-1')}
    >
      <path d="M0 1h12" stroke="currentColor" strokeWidth={2} strokeDasharray={dashed ? '3 1.5' : undefined} />
    </svg>
  );
}
